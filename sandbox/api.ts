import { integer, isMap, listOf, map, readKey, text, type Field, type JsonMap } from '../src/model/json'
import type { Person } from './people'
import type { ObjectStorage } from './storage'
import type { World } from './world'

/**
 * How a family of endpoints is written: a module in `routes/`, named in `routes/index.ts`, that calls
 *
 *   const posts = table<Post>('posts')
 *
 *   route('/media/get_media', ({ user, body, world }) => {
 *     const post = posts(world).get(body.text('mediaId'))
 *     if (!post) throw new Refusal(6146, '动态已删除')
 *     return { media: viewOf(post, user) }
 *   })
 *
 * What a route returns becomes the encrypted `data` of code 0 (nothing: `{}`). It may hold records of
 * `src/model`, which are written by their own `toJson`, and Maps, which become objects. Rows that a route
 * changes are saved by themselves.
 */
export function route(path: string, answer: Answer) {
  routes.set(path, { answer, needsToken: true })
}

/** A route for those who aren't signed in: `call.user` is missing, whatever its type says. */
export function openRoute(path: string, answer: (call: Omit<Call, 'user'>) => Reply | Promise<Reply>) {
  routes.set(path, { answer, needsToken: false })
}

/** A reply sent bit by bit: each yielded pair is an event. A refusal before the first one is one line of JSON. */
export function streamRoute(
  path: string,
  answer: (call: Call) => AsyncGenerator<[event: string, data: object]>,
) {
  routes.set(path, { answer, needsToken: true })
}

/** A page to look at, for addresses that are opened in a browser. */
export class Page {
  constructor(readonly html: string) {}
}

/** Ends a route with another code than 0. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    readonly msg: string,
    readonly data: unknown = null,
  ) {
    super(`${code} ${msg}`)
  }
}

/** What every route, and everything that happens later or by itself, works with. */
export interface Tools {
  world: World
  storage: ObjectStorage
  /** Scheme, host and port under which the caller reaches the sandbox, for addresses in replies. */
  origin: string
  /** The sandbox's clock in whole seconds; tests can shift it. */
  now: number
  /**
   * Sends a push of `MQTTMessageType` `type` to one or more user ids, each once. `pushUserId` and
   * `startPushTs` are added. Demo people get theirs, too: that is how they notice that they were written to.
   */
  push: (to: string | Iterable<string>, type: number, data: object) => void
  /** Does a job after a while, also if the sandbox is restarted in between: `later(500, wake, user.id)`. */
  later: <Given extends unknown[]>(milliseconds: number, job: Job<Given>, ...given: Given) => void
  /** Does what that person's own app would do: calls a route as that person; gives the reply's `data` in plain. */
  as: (userId: string, path: string, body: JsonMap) => Promise<unknown>
}

export interface Job<Given extends unknown[]> {
  name: string
  work: (tools: Tools, ...given: Given) => unknown
}

/**
 * Declares what can be left for later: `const wake = job('wake', ({ push }, userId: string) => push(userId, 19, {…}))`.
 * What it is given is kept until then, as the world keeps its rows: name rows by their ids, since they may change or go.
 */
export function job<Given extends unknown[]>(name: string, work: Job<Given>['work']): Job<Given> {
  jobs.set(name, work as Job<unknown[]>['work'])
  return { name, work }
}
export const jobs = new Map<string, Job<unknown[]>['work']>()

export interface Call extends Tools {
  user: Person
  /** What the request was authorised by. */
  token: string
  body: Body
}

/**
 * What a new account finds, such as its friends. Runs once for each account, right after it was made, in the order of
 * these calls. Its groups and first messages wait until it has a name: see `greet`.
 */
export function welcome(work: (tools: Tools, user: Person) => unknown) {
  welcomes.push(work)
}
export const welcomes: Parameters<typeof welcome>[0][] = []

/** What somebody finds who signs in on a phone or starts the app, such as today's statuses. */
export function visit(work: (tools: Tools, userId: string) => unknown) {
  visits.push(work)
}
const visits: Parameters<typeof visit>[0][] = []

const receive = job('receive a visitor', async (tools, userId: string) => {
  for (const work of visits) await work(tools, userId)
})

export const noteVisit = ({ later, user }: Call) => later(0, receive, user.id)

/** What the demo people did before anybody came, such as their posts. Runs at the first start and at a reset. */
export function history(work: (tools: Tools) => unknown) {
  histories.push(work)
}
export const histories: Parameters<typeof history>[0][] = []

export type Reply = object | boolean | void
type Answer = (call: Call) => Reply | Promise<Reply>

export interface Route {
  answer: (call: Call) => Reply | Promise<Reply> | AsyncGenerator<[string, object]>
  needsToken: boolean
}
export const routes = new Map<string, Route>()

/** A request's JSON. Absent keys read as empty; a value of another type refuses the request. */
export class Body {
  constructor(readonly json: JsonMap) {}

  text = (key: string) => this.read(key, text())
  integer = (key: string) => this.read(key, integer())
  texts = (key: string) => this.read(key, listOf(text()))
  object = (key: string) => this.read(key, map())
  /** Yes and no travel as 1 and 0 in some requests and as true and false in others. */
  flag = (key: string) => this.json[key] === 1 || this.json[key] === true

  read<T>(key: string, field: Field<T>): T {
    try {
      return readKey(this.json, key, field)
    } catch (error) {
      throw new Refusal(4000, `参数错误：${(error as Error).message}`)
    }
  }

  static parse(json: string): Body {
    const parsed: unknown = JSON.parse(json || '{}')
    if (!isMap(parsed)) throw new Refusal(4000, '参数错误')
    return new Body(parsed)
  }
}

/**
 * One page of a list that is newest first: `page(body, topics, 'topics')` gives the rows under that name, with
 * `lastScore` and `noMoreData`. The cursor counts the rows that are left, so what is added at the front while
 * somebody pages changes nothing.
 */
export function page<T, Name extends string>(body: Body, rows: readonly T[], name: Name) {
  const left = Number(body.text('lastScore') || rows.length)
  const start = Math.max(0, rows.length - left)
  const end = Math.min(rows.length, start + (body.integer('size') || 20))
  return {
    [name]: rows.slice(start, end),
    lastScore: String(rows.length - end),
    noMoreData: end === rows.length,
  } as Record<Name, T[]> & { lastScore: string; noMoreData: boolean }
}

/** One page of a list whose pages are numbered, from 1. */
export function numberedPage<T>(body: Body, rows: readonly T[]): T[] {
  const size = body.integer('size') || 20
  const start = (Math.max(1, body.integer('page')) - 1) * size
  return rows.slice(start, start + size)
}
