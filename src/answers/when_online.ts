import { phone } from '../channel/phone'
import { type Cancel, eventBus, type EventClass } from '../eventbus/event_bus'
import {
  FileLostEvent,
  PushConnectedEvent,
  PushDisconnectedEvent,
  RequestLostEvent,
  ServerTroubleEvent,
} from '../eventbus/events'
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

/**
 * Tells that something can be tried again though no new connection follows: it was given up only after the connection
 * had returned, or its reply alone got lost.
 */
class Losses {
  readonly #watchers = new Watchers()
  /** Without a connection the next one tells of itself. */
  #isConnected = false
  #timer: ReturnType<typeof setTimeout> | undefined
  #pause = shortestPause
  #sinceTold = stopwatch()

  constructor(event: EventClass<object>) {
    eventBus.on(PushConnectedEvent, () => this.#beginAnew(true))
    eventBus.on(PushDisconnectedEvent, () => this.#beginAnew(false))
    eventBus.on(event, () => {
      if (!this.#isConnected || this.#timer) return
      if (this.#sinceTold() > longestPause) this.#pause = shortestPause
      this.#timer = setTimeout(() => this.#tell(), this.#pause)
    })
  }

  watch = (watcher: () => void) => this.#watchers.add(watcher)

  #beginAnew(isConnected: boolean) {
    clearTimeout(this.#timer)
    this.#timer = undefined
    this.#pause = shortestPause
    this.#isConnected = isConnected
  }

  #tell() {
    this.#timer = undefined
    this.#pause = Math.min(2 * this.#pause, longestPause)
    this.#sinceTold = stopwatch()
    this.#watchers.tell()
  }
}

const lostRequests = new Losses(RequestLostEvent)
// What can't be had for good lengthens only the pauses of its own kind, and has nothing else asked for again.
export const lostFiles = new Losses(FileLostEvent)
export const troubles = new Losses(ServerTroubleEvent)

/**
 * Calls back whenever the server can be reached again: whoever lacks an answer asks once more. With `others`, also when
 * such a loss is worth another try.
 */
export function hearReturn(act: () => void, others?: Losses): Cancel {
  const cancels = [hearConnection(act), lostRequests.watch(act), ...(others ? [others.watch(act)] : [])]
  return () => cancels.forEach(cancel => cancel())
}

/** Gives a function that arranges for `work` to be done once, when the connection returns, unless somebody signs out. */
export function whenOnlineAgain(work: () => unknown, others?: Losses): () => void {
  let cancel: Cancel = () => {}
  return () => {
    cancel()
    const isSameAccount = account.watch()
    cancel = hearReturn(() => {
      cancel()
      if (isSameAccount()) work()
    }, others)
  }
}
