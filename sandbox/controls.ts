import { isMap, type JsonMap } from '../src/model/json'
import { Body, Refusal } from './api'
import { avatarPaths, lastingFolder } from './attachments'
import { groups } from './chat_groups'
import { greet } from './demo_greeting'
import { type Asset, assetMessage } from './demo_messages'
import { decrypted, toPlain } from './envelope'
import { say, sessionOf } from './messages'
import { addPerson, connect, people, personOf } from './people'
import { portrait } from './portraits'
import { register } from './routes/sign_in'
import type { Sandbox } from './sandbox'
import { revokeTokens } from './tokens'
import { addVoice, topics } from './topics'

/** Prepares the next replies of one address; what is left out stays as usual. */
export interface Script {
  path: string
  code?: number
  msg?: string
  data?: unknown
  httpStatus?: number
  /** Sent as it is, in place of an envelope. */
  body?: string
  delayMs?: number
  times?: number
  /** Leaves the request open. */
  never?: boolean
  /** The request takes effect all the same: only its reply is lost or another one. */
  performs?: boolean
}

/** A status that takes the reply with it; with any other one, the reply is the usual one. */
export const isFailure = ({ httpStatus = 200 }: Script) => httpStatus >= 400

const newUserLook = { background: 'B5E2FA', clothes: 'F79256', hair: '2B2523', hairstyle: 'short' } as const

/** What tests can see and do. Answers in plain JSON. */
export class Controls {
  #log: JsonMap[] = []
  #scripts: (Script & { times: number })[] = []

  constructor(
    private readonly sandbox: Sandbox,
    /** Without anybody to read it, the log would only grow. */
    private readonly isLogging = false,
  ) {
    sandbox.broker.onArrival = (kind, details) => this.record({ kind, ...details })
  }

  record(arrival: JsonMap & { kind: string }) {
    if (this.isLogging) this.#log.push({ ...arrival, at: Date.now() })
  }

  /** Tests have no key, so what the phone encrypted stands in the log in plain. Gives the request as it stands there. */
  recordRequest(path: string, headers: object, { json }: Body) {
    const { data } = json
    const body = typeof data === 'string' ? { ...json, data: decrypted(data) ?? data } : json
    this.record({ kind: 'request', path, headers, body })
    return body
  }

  /** The script for a request that has just arrived, if there is one. */
  take(path: string): Script | undefined {
    const script = this.#scripts.find(candidate => candidate.path === path && candidate.times > 0)
    if (script) script.times--
    return script
  }

  async answer(path: string, body: Body, origin: string): Promise<unknown> {
    const action = this.#actions[path]
    if (!action) throw new Refusal(404, `No such control: ${path}`)
    return (await action(body, origin)) ?? {}
  }

  #actions: Record<string, (body: Body, origin: string) => unknown> = {
    '/sandbox/reset': async ({ json }) => {
      this.#scripts = []
      await this.sandbox.reset(typeof json.seed === 'number' ? json.seed : undefined)
      this.#log = []
    },
    '/sandbox/people': () =>
      [...people(this.sandbox.world).values()]
        .sort((one, other) => Number(other.isDemo) - Number(one.isDemo))
        .map(({ id, profile, email, phoneNumber }) => ({
          id,
          name: profile.name,
          account: email || phoneNumber,
        })),
    '/sandbox/reply': body => {
      // Some languages write null for what they leave out.
      const given = Object.entries(body.json).filter(([, value]) => value !== null)
      const path = body.text('path').replace(/^(?!\/)/, '/')
      this.#scripts.push({ times: 1, ...Object.fromEntries(given), path })
    },
    '/sandbox/push': body => {
      const { data } = body.json
      const push = {
        type: body.integer('type'),
        data: isMap(data) ? { startPushTs: Date.now(), ...data } : data,
      }
      for (let times = body.integer('times') || 1; times > 0; times--)
        this.sandbox.broker.publish(body.text('to'), push)
    },
    '/sandbox/as': async (body, origin) => {
      const { id } = personOf(this.sandbox.world, body.text('user'))
      try {
        // Apps ask for a grant before they send something; tests needn't.
        const permission = await this.sandbox.perform(id, '/user/get_publish_permission', new Body({}))
        const { requestId } = permission as { requestId: string }
        const sent = new Body({ requestId, ...body.object('body') })
        const reply = await this.sandbox.perform(id, body.text('path'), sent, { origin })
        return { code: 0, msg: '', data: toPlain(reply) }
      } catch (error) {
        if (error instanceof Refusal) return { code: error.code, msg: error.msg, data: error.data }
        throw error
      }
    },
    '/sandbox/new_user': async body => {
      const tools = this.sandbox.tools()
      const user = await register(tools, { email: body.text('account') })
      const key = `${lastingFolder(user.id, 'portrait')}/image`
      tools.storage.put(key, portrait(newUserLook), 'image/png')
      Object.assign(user.profile, { name: body.text('name'), ...avatarPaths(key) })
      await greet(tools, user)
      return { id: user.id }
    },
    '/sandbox/add_friends': body => {
      const tools = this.sandbox.tools()
      const user = personOf(tools.world, body.text('user'))
      return body.texts('names').map(name => {
        const friend = addPerson(tools, { name }, { isDemo: true })
        connect(tools.world, user, friend)
        return { id: friend.id, name }
      })
    },
    '/sandbox/group': body => {
      const group = [...groups(this.sandbox.world).values()].find(
        ({ name, memberIds }) => name === body.text('name') && memberIds.includes(body.text('user')),
      )
      if (!group) throw new Refusal(404, `No such group: ${body.text('name')}`)
      return { id: group.id }
    },
    '/sandbox/send': body => {
      const tools = this.sandbox.tools()
      const message = assetMessage(tools, body.text('from'), body.object('asset') as Asset)
      const topic = topics(tools.world).get(body.text('topicId'))
      const { id = '', senderId, audio } = message
      if (topic && audio) return { id: addVoice(tools, topic, { id, senderId, audio }).id }
      return { id: say(tools, { ...message, ...sessionOf(body) }).id }
    },
    '/sandbox/waiting': body => this.sandbox.broker.countWaiting(body.text('to')),
    '/sandbox/revoke': body => revokeTokens(this.sandbox.world, body.text('user')),
    '/sandbox/drop': body => this.sandbox.broker.drop(body.text('to')),
    '/sandbox/hold_back': body => this.sandbox.broker.holdBack(body.text('to'), body.integer('type')),
    '/sandbox/release': body => this.sandbox.broker.release(body.text('to')),
    '/sandbox/clock': body => {
      this.sandbox.clockShift += body.integer('seconds')
    },
    '/sandbox/log': () => this.#log,
  }
}
