import { MediaPermissionType, SessionType } from '../src/model/enum/enums'
import type { JsonMap } from '../src/model/json'
import { type ObjectToken, signedObjectUrl } from '../src/utils/object_signature'
import type { Script } from './controls'
import type { Asset } from './demo_messages'

export interface Arrival {
  kind: 'request' | 'put' | 'get' | 'connect' | 'puback'
  path?: string
  clientId?: string
  packetId?: number
  body?: JsonMap
  at: number
}

export interface Somebody {
  id: string
  name: string
  /** The e-mail address or phone number to sign in with. */
  account: string
}

/** A running sandbox as tests see and steer it. */
export class TestControls {
  #newUsers = 0

  constructor(readonly url: string) {}

  async ask<T = unknown>(name: string, body: object = {}): Promise<T> {
    const request = { method: 'POST', body: JSON.stringify(body) }
    const response = await fetch(`${this.url}/sandbox/${name}`, request)
    const answer = (await response.json()) as T
    if (!response.ok) throw new Error(`${name}: ${JSON.stringify(answer)}`)
    return answer
  }

  people = () => this.ask<Somebody[]>('people')
  reply = (script: Script) => this.ask('reply', script)
  push = (to: string, type: number, data: object, times = 1) => this.ask('push', { to, type, data, times })
  drop = (to: string) => this.ask('drop', { to })
  /** Pushes of that type wait for `release`, and then come in the wrong order and twice. */
  holdBack = (to: string, type: number) => this.ask('hold_back', { to, type })
  release = (to: string) => this.ask('release', { to })

  async person(name: string): Promise<Somebody> {
    const person = (await this.people()).find(candidate => candidate.name === name)
    if (!person) throw new Error(`Nobody is called ${name}`)
    return person
  }

  /** An account with a finished profile and all that a new one is welcomed with. Such users are each other's friends. */
  async newUser(name?: string): Promise<Somebody> {
    const number = ++this.#newUsers
    const user = { name: name ?? `新人${number}`, account: `user${number}@example.com` }
    return { ...user, ...(await this.ask<{ id: string }>('new_user', user)) }
  }

  /** Further demo friends. A phone learns of them when it signs in. */
  addFriends = (user: string, names: string[]) =>
    this.ask<Omit<Somebody, 'account'>[]>('add_friends', { user, names })

  /** The id of the user's group of that name. */
  async group(user: string, name: string): Promise<string> {
    return (await this.ask<{ id: string }>('group', { user, name })).id
  }

  /** Waits until the user's phone has stored and acknowledged all that was pushed to it. */
  async delivered(to: string) {
    while (await this.ask<number>('waiting', { to })) await new Promise(resolve => setTimeout(resolve, 20))
  }

  async log(kind: Arrival['kind'], path?: string): Promise<Arrival[]> {
    const log = await this.ask<Arrival[]>('log')
    return log.filter(arrival => arrival.kind === kind && (!path || arrival.path === path))
  }

  /** What the newest request to that path carried. */
  async lastBody(path: string) {
    return (await this.log('request', path)).at(-1)?.body
  }

  /** Does what that person's own app would do; gives the reply's data. */
  async as<T = JsonMap>(user: string, path: string, body: object = {}): Promise<T> {
    const act = { user, path, body }
    const { code, msg, data } = await this.ask<{ code: number; msg: string; data: T }>('as', act)
    if (code) throw new Error(`${path}: ${code} ${msg}`)
    return data
  }

  /** Gives the message's id. */
  async write(from: string, to: string, text: string, sessionType = SessionType.User): Promise<string> {
    const body = { sessionId: to, sessionType, text }
    const { chat } = await this.as<{ chat: { id: string } }>(from, '/chat/add_text_chat', body)
    return chat.id
  }

  /** Sends a voice, a picture or a video of the sandbox's own. Gives the message's id. */
  async send(from: string, to: string, asset: Asset, sessionType = SessionType.User): Promise<string> {
    return (await this.ask<{ id: string }>('send', { from, sessionId: to, sessionType, asset })).id
  }

  /** Speaks one of the sandbox's own voices into a topic. Nobody answers. */
  speakInTopic = (from: string, topicId: string, asset: Extract<Asset, { voice: string }>) =>
    this.ask('send', { from, topicId, asset })

  showStatus = (user: string, condition: string) => this.as(user, '/status/set_ai', { condition })

  /** Stores files with a grant of their own: gives what the request that makes use of them names. */
  async upload(user: string, names: string[], body: string | Uint8Array<ArrayBuffer>) {
    const { requestId, basePath, token } = await this.as<{
      requestId: string
      basePath: string
      token: ObjectToken
    }>(user, '/user/get_publish_permission')
    for (const name of names) {
      const expires = Math.floor(Date.now() / 1000) + 60
      await fetch(signedObjectUrl(token, `${basePath}/${name}`, expires), { method: 'PUT', body })
    }
    return { requestId, basePath }
  }

  /** Posts pictures for the user's friends, each with the same content. */
  async publish(
    user: string,
    permissionType = MediaPermissionType.PublicReadable,
    { content = '', picture = 'picture' as string | Uint8Array<ArrayBuffer>, albumCount = 1 } = {},
  ) {
    const names = Array.from({ length: albumCount }, (_, index) => `album/${index}`)
    const { requestId, basePath } = await this.upload(user, names, picture)
    const albumPath = `${basePath}/album`
    await this.as(user, '/media/add_ai_media', { requestId, albumPath, albumCount, permissionType, content })
  }
}
