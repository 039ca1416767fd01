import { type Cancel, eventBus, type EventClass } from '../eventbus/event_bus'
import type { Reply } from '../net/http_api/endpoint'
import type { BaseResponse } from '../net/response/base_response'
import { isUnsure } from '../net/response/failure_code'
import { longestLag } from '../utils/deadline'
import { after } from './after'

/** A screen, or whatever else a wait ends with. */
export interface Lifetime {
  endWith(cancel: Cancel): void
}

/** For a job whose result counts though its screen has been left. */
export const beyondScreen: Lifetime = { endWith() {} }

type Accepted<R> = Extract<R, { code: 0 }>

interface Job<Result, R> {
  /** Starts the job on the server. */
  request: () => Promise<R>
  /** Whether a result is this job's. Without it, the first that comes is. */
  matches?: (result: Result, reply: Accepted<R>) => boolean
  /**
   * Knows this job's result by what the phone itself has asked for. Such a result counts though the reply comes late or
   * never.
   */
  isOurs?: (result: Result) => boolean
  /** The result, where the reply knows it already and nothing will be pushed. */
  resultIn?: (reply: Accepted<R>) => Result | undefined
  /** In milliseconds from the reply. Without it, the wait has no end of its own. */
  timeout?: number
  /** Takes the result that comes after the time-out, which is otherwise ignored. */
  onLate?: (result: Result) => void
}

export type Outcome<Result> =
  | { kind: 'result'; result: Result }
  | { kind: 'refused'; code: number; msg: string; isOfRepeat?: boolean }
  | { kind: 'timeout' }
  /** Nobody wants it any more: the screen has gone, `drop` was called, or a newer job has taken its place. */
  | { kind: 'dropped' }

/** Waits for one long job of the server at a time, whose result comes by push. */
export class ResultWait<Result> {
  readonly #event: EventClass<{ result: Result }>
  #hasEnded = false
  #drop = () => {}

  constructor(screen: Lifetime, event: EventClass<{ result: Result }>) {
    this.#event = event
    screen.endWith(() => {
      this.#hasEnded = true
      this.drop()
    })
  }

  /** Gives up the present job, and its late result too. */
  drop() {
    this.#drop()
  }

  /** Starts a job in place of the one before, and tells what became of it. */
  run<R extends Reply>({
    request,
    matches,
    isOurs,
    resultIn,
    timeout,
    onLate,
  }: Job<Result, R>): Promise<Outcome<Result>> {
    this.drop()
    if (this.#hasEnded) return Promise.resolve({ kind: 'dropped' })
    return new Promise((settle, fail) => {
      // A result can be faster than the reply that says which one is ours.
      const early: Result[] = []
      let hear = (result: Result): void => {
        if (isOurs?.(result)) finish(result)
        else early.push(result)
      }
      let take = (result: Result) => settle({ kind: 'result', result })
      let stopTimer: Cancel = () => {}
      let isOver = false
      const stopListening = eventBus.on(this.#event, ({ result }) => hear(result))
      const stop = () => {
        isOver = true
        stopListening()
        stopTimer()
      }
      this.#drop = () => {
        stop()
        settle({ kind: 'dropped' })
      }
      const finish = (result: Result) => {
        if (isOver) return
        stop()
        take(result)
      }

      /** A result that comes afterwards is for `onLate`. */
      const giveUp = (outcome: Outcome<Result>) => {
        if (onLate) take = onLate
        else stop()
        settle(outcome)
      }
      const awaitResult = (
        milliseconds: number | undefined,
        isIt: (result: Result) => boolean,
        end: Outcome<Result>,
      ) => {
        if (milliseconds) stopTimer = after(milliseconds, () => giveUp(end))
        hear = result => {
          if (isIt(result)) finish(result)
        }
        early.forEach(hear)
      }
      const takeReply = (reply: R) => {
        if (isOver) return
        const { code, msg, isOfRepeat } = reply as BaseResponse
        const refusal = { kind: 'refused', code, msg, isOfRepeat } as const
        // The job may have begun all the same. Without `matches` any result is this job's.
        const isFound = isOurs ?? (matches ? undefined : () => true)
        if (isUnsure(reply) && isFound) return awaitResult(longestLag, isFound, refusal)
        if (reply.code !== 0) {
          stop()
          return settle(refusal)
        }
        const accepted = reply as Accepted<R>
        const known = resultIn?.(accepted)
        if (known) return finish(known)
        awaitResult(timeout, result => matches?.(result, accepted) ?? true, { kind: 'timeout' })
      }
      request()
        .then(takeReply)
        .catch((error: unknown) => {
          stop()
          fail(error)
        })
    })
  }
}
