import { isMap, type JsonMap } from '../src/model/json'
import { Body, Refusal } from './api'
import { toPlain } from './envelope'
import { people, personOf } from './people'
import type { Sandbox } from './sandbox'
import { revokeTokens } from './tokens'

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

/** What tests can see and do. Answers in plain JSON. */
export class Controls {
  #log: JsonMap[] = []
  #scripts: (Script & { times: number })[] = []

  constructor(private readonly sandbox: Sandbox) {
    sandbox.broker.onArrival = (kind, details) => this.record({ kind, ...details })
  }

  record(arrival: JsonMap & { kind: string }) {
    this.#log.push({ ...arrival, at: Date.now() })
  }

  /** The script for a request that has just arrived, if there is one. */
  take(path: string): Script | undefined {
    const script = this.#scripts.find(candidate => candidate.path === path && candidate.times > 0)
    if (script) script.times--
    return script
  }

  async answer(path: string, body: Body): Promise<unknown> {
    const action = this.#actions[path]
    if (!action) throw new Refusal(404, `No such control: ${path}`)
    return (await action(body)) ?? {}
  }

  #actions: Record<string, (body: Body) => unknown> = {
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
    '/sandbox/reply': ({ json }) => {
      const script = json as unknown as Script
      this.#scripts.push({ ...script, times: script.times ?? 1, path: script.path.replace(/^(?!\/)/, '/') })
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
    '/sandbox/as': async body => {
      const user = personOf(this.sandbox.world, body.text('user'))
      try {
        const reply = await this.sandbox.perform(user.id, body.text('path'), new Body(body.object('body')))
        return { code: 0, msg: '', data: toPlain(reply) }
      } catch (error) {
        if (error instanceof Refusal) return { code: error.code, msg: error.msg, data: error.data }
        throw error
      }
    },
    '/sandbox/revoke': body => revokeTokens(this.sandbox.world, body.text('user')),
    '/sandbox/drop': body => this.sandbox.broker.drop(body.text('to')),
    '/sandbox/clock': body => {
      this.sandbox.clockShift += body.integer('seconds')
    },
    '/sandbox/log': () => this.#log,
  }
}
