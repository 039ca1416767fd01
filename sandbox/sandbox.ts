import { randomUUID } from 'node:crypto'
import type { JsonMap } from '../src/model/json'
import { FailureCode } from '../src/net/response/failure_code'
import { Body, histories, jobs, Refusal, routes, type Tools } from './api'
import { Broker, type Identity } from './broker'
import { hear, isPlayed } from './demo_people'
import { toPlain } from './envelope'
import { personOf } from './people'
import { ObjectStorage } from './storage'
import { isRevoked, ownerOf, temporaryUsers } from './tokens'
import { table, type World } from './world'

/** What has been left for later, and when it is due, in milliseconds since the epoch. */
interface Task {
  job: string
  given: unknown[]
  due: number
}
const tasks = table<Task>('tasks')

/** The state behind all addresses, and what can happen to it. Knows nothing of HTTP. */
export class Sandbox {
  readonly storage: ObjectStorage
  readonly broker: Broker
  /** Where phones reach us, unless a request says otherwise. */
  origin = ''
  /** Tests shift the clock by this many seconds. */
  clockShift = 0
  /** How many times faster than usual everything happens that takes a while. */
  speed = 1
  #timers = new Set<NodeJS.Timeout>()
  #atWork = new Set<Promise<void>>()

  constructor(
    readonly world: World,
    objectFolder: string,
  ) {
    this.storage = new ObjectStorage(objectFolder, world)
    this.broker = new Broker(world)
    const isTemporary = ({ userId, password }: Identity) =>
      temporaryUsers(world).get(userId)?.token === password
    this.broker.isWelcome = identity =>
      isTemporary(identity) ||
      (identity.userId !== '' && ownerOf(world, identity.password, this.tools().now) === identity.userId)
    this.broker.isSignedOut = identity => !isTemporary(identity) && isRevoked(world, identity.password)
  }

  /** Back to the demo people and what they have written so far. */
  async reset(seed?: number) {
    await this.close()
    this.clockShift = 0
    this.world.clear()
    this.storage.clear()
    if (seed !== undefined) this.world.seed(seed)
    for (const happen of histories) await happen(this.tools())
    this.world.changed()
  }

  /** Goes on with what was left for later when the last process ended. */
  resume() {
    this.storage.clearDrafts()
    for (const id of tasks(this.world).keys()) this.#plan(id)
  }

  /** Done when nothing is at work any more. What is still to come stays in the world. */
  async close() {
    this.broker.close()
    do {
      for (const timer of this.#timers) clearTimeout(timer)
      this.#timers.clear()
      await Promise.all(this.#atWork)
    } while (this.#timers.size || this.#atWork.size)
  }

  tools(): Tools {
    return {
      origin: this.origin,
      world: this.world,
      storage: this.storage,
      now: Math.floor(Date.now() / 1000) + this.clockShift,
      push: this.push,
      later: this.later,
      as: async (userId, path, body) => toPlain(await this.perform(userId, path, new Body(body))),
    }
  }

  push: Tools['push'] = (to, type, data) => {
    // Written out now: what it tells about may change before it arrives.
    const written = toPlain({ ...data, startPushTs: Date.now() }) as JsonMap
    for (const id of new Set(typeof to === 'string' ? [to] : to)) {
      const push = { type, data: { pushUserId: id, ...written } }
      if (isPlayed(this.world, id)) this.later(0, hear, id, push)
      else this.broker.publish(id, push)
    }
  }

  later: Tools['later'] = (milliseconds, { name }, ...given) => {
    const id = randomUUID()
    tasks(this.world).set(id, { job: name, given, due: Date.now() + milliseconds / this.speed })
    this.#plan(id)
  }

  #plan(id: string) {
    const timer = setTimeout(
      () => {
        this.#timers.delete(timer)
        const work = this.#work(id).finally(() => this.#atWork.delete(work))
        this.#atWork.add(work)
      },
      tasks(this.world).get(id)!.due - Date.now(),
    )
    this.#timers.add(timer)
  }

  async #work(id: string) {
    const { job, given } = tasks(this.world).get(id)!
    try {
      await jobs.get(job)?.(this.tools(), ...given)
    } catch (error) {
      // A demo person's mishap must not end the process.
      console.error(`Later, ${job}:`, error)
    }
    tasks(this.world).delete(id)
    this.world.changed()
  }

  /** Runs the route of `path` for whoever has the token. A refusal is thrown. */
  call(token: string, path: string, body: Body, origin: string) {
    return this.perform(ownerOf(this.world, token, this.tools().now), path, body, { token, origin })
  }

  /** Runs the route of `path` as that user (nobody: the empty id). */
  async perform(userId: string, path: string, body: Body, { token = '', origin = this.origin } = {}) {
    const route = routes.get(path)
    if (!route) throw new Refusal(404, `No such path: ${path}`)
    if (route.needsToken && !userId) throw new Refusal(FailureCode.TokenExpired, '登录已失效，请重新登录')
    try {
      const call = { ...this.tools(), token, origin, body }
      // Only open routes are called without a user, and their type doesn't show them one.
      return await route.answer({ ...call, user: userId ? personOf(this.world, userId) : undefined! })
    } finally {
      this.world.changed()
    }
  }
}
