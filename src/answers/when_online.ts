import { phone } from '../channel/phone'
import { type Cancel, eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent, PushDisconnectedEvent, RequestLostEvent } from '../eventbus/events'
import { account } from '../model/account'
import { stopwatch } from '../model/time'
import { Watchers } from '../utils/watchers'

/** Calls back whenever there is a new connection: the phone is online again, or the push broker has accepted one. */
export function hearConnection(act: () => void): Cancel {
  let isPresentState = true
  const cancels = [
    phone().connectivity.listen(isOnline => {
      if (isOnline && !isPresentState) act()
      isPresentState = false
    }),
    eventBus.on(PushConnectedEvent, act),
  ]
  return () => cancels.forEach(cancel => cancel())
}

/** In milliseconds. As long as something goes on being lost, each pause is twice the last. */
const shortestPause = 5000
const longestPause = 300_000

/** The times between the tries of one thing. */
class Pauses {
  #timer: ReturnType<typeof setTimeout> | undefined
  #next = shortestPause
  #sinceLast = stopwatch()

  /** Does nothing during a pause. */
  begin(tryAgain: () => void) {
    if (this.#timer) return
    if (this.#sinceLast() > longestPause) this.#next = shortestPause
    this.#timer = setTimeout(() => {
      this.#timer = undefined
      this.#next = Math.min(2 * this.#next, longestPause)
      this.#sinceLast = stopwatch()
      tryAgain()
    }, this.#next)
  }

  beginAnew() {
    clearTimeout(this.#timer)
    this.#timer = undefined
    this.#next = shortestPause
  }
}

/**
 * Tells that a request can be tried again though no new connection follows: it was given up only after the connection
 * had returned, or its reply alone got lost.
 */
class LostRequests {
  readonly #watchers = new Watchers()
  readonly #pauses = new Pauses()
  /** Without a connection the next one tells of itself. */
  isConnected = false

  constructor() {
    eventBus.on(PushConnectedEvent, () => this.#beginAnew(true))
    eventBus.on(PushDisconnectedEvent, () => this.#beginAnew(false))
    eventBus.on(RequestLostEvent, () => {
      if (this.isConnected) this.#pauses.begin(() => this.#watchers.tell())
    })
  }

  watch = (watcher: () => void) => this.#watchers.add(watcher)

  #beginAnew(isConnected: boolean) {
    this.#pauses.beginAnew()
    this.isConnected = isConnected
  }
}

const lostRequests = new LostRequests()

/** Calls back whenever the server can be reached again: whoever lacks an answer asks once more. */
export function hearReturn(act: () => void): Cancel {
  const cancels = [hearConnection(act), lostRequests.watch(act)]
  return () => cancels.forEach(cancel => cancel())
}

/**
 * Gives a function that arranges for `work` to be done once more: when the connection returns, or else after a pause, as a
 * server in trouble refuses what it will do later. Each work has pauses of its own, since a refusal may also be final, and
 * is to hold up no other. Nothing is done once somebody has signed in or out.
 */
export function whenOnlineAgain(work: () => unknown): () => void {
  const pauses = new Pauses()
  let tryAgain = () => {}
  let cancel: Cancel = () => {}
  return () => {
    cancel()
    const isSameAccount = account.watch()
    tryAgain = () => {
      cancel()
      tryAgain = () => {}
      if (isSameAccount()) work()
    }
    cancel = hearConnection(() => {
      pauses.beginAnew()
      tryAgain()
    })
    pauses.begin(() => lostRequests.isConnected && tryAgain())
  }
}
