import '../src/host/memory/web_socket'
import type { JsonMap } from '../src/model/json'
import { MQTTConnection } from '../src/net/mqtt_connection'
import { decryptByAES, encryptByAES } from '../src/utils/encrypt'

export interface HeardPush {
  type: number
  data: JsonMap
}

/** Speaks to a sandbox as a phone does, but remembers nothing and decides nothing. */
export class TestPhone {
  token = ''
  user: JsonMap = {}
  #connection: MQTTConnection | undefined
  readonly pushes: HeardPush[] = []
  /** Whether pushes are acknowledged. */
  isAttentive = true

  constructor(readonly url: string) {}

  async request(path: string, body: object = {}) {
    const headers = { authorization: this.token, 'content-type': 'application/json' }
    const reply = await fetch(this.url + path, { method: 'POST', headers, body: JSON.stringify(body) })
    const { code, msg, data } = (await reply.json()) as { code: number; msg: string; data: string }
    return { code, msg, data: code === 0 ? (JSON.parse(decryptByAES(data)) as JsonMap) : {} }
  }

  /** The reply's data, when all went well. */
  async call<T = JsonMap>(path: string, body: object = {}): Promise<T> {
    const { code, msg, data } = await this.request(path, body)
    if (code) throw new Error(`${path}: ${code} ${msg}`)
    return data as T
  }

  async signIn(email: string) {
    const time = Math.floor(Date.now() / 1000)
    await this.call('/login/send_login_email', { email, data: encryptByAES(`${email}#${time}`) })
    const reply = await this.call('/login/email_login', {
      email,
      verifyCode: '123456',
      uuid: `phone of ${email}`,
    })
    this.token = reply.token as string
    this.user = reply.user as JsonMap
    return this
  }

  get id() {
    return this.user.id as string
  }

  listen(password = this.token) {
    const identity = { clientId: `client_${this.id}`, userName: `${this.id}-zelmar`, password }
    const address = `${this.url.replace('http', 'ws')}/mqtt`
    this.#connection = new MQTTConnection(address, identity, async payload => {
      this.pushes.push(JSON.parse(decryptByAES(new TextDecoder().decode(payload))) as HeardPush)
      return this.isAttentive
    })
    return this.#connection
  }

  hangUp() {
    this.#connection?.end()
  }

  /** The texts that arrived, in order. */
  get texts() {
    return this.pushes
      .filter(({ type }) => type === 1)
      .flatMap(({ data }) => data.chats as JsonMap[])
      .filter(chat => chat.chatType === 5)
      .map(chat => chat.content)
  }

  async write(sessionId: string, text: string) {
    const { requestId } = await this.call('/user/get_publish_permission', { ossPutTypes: [] })
    return this.call('/chat/add_text_chat', { sessionId, sessionType: 1, atUsers: {}, text, requestId })
  }
}
