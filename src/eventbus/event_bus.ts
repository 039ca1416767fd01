// oxlint-disable-next-line typescript/no-explicit-any -- event classes take whatever fields they have
export type EventClass<T extends object> = new (...fields: any[]) => T

/** Ends a subscription; calling it again does nothing. */
export type Cancel = () => void

/**
 * The one channel between screens, and from the data layer to screens. An event reaches its hearers in a later
 * turn of the event loop, in firing order; who subscribes late hears nothing of what was fired before.
 */
class EventBus {
  readonly #hearers = new Map<unknown, Set<(event: never) => void>>()
  /** What was fired and isn't delivered yet, each with those who listened then. */
  readonly #queue: [event: object, hearers: ((event: never) => void)[]][] = []
  readonly #channel = new MessageChannel()

  constructor() {
    this.#channel.port1.onmessage = () => this.#deliver(...this.#queue.shift()!)
    // In Node an open port would keep the process alive.
    const port: MessagePort & { unref?(): void } = this.#channel.port1
    port.unref?.()
  }

  on<T extends object>(type: EventClass<T>, hear: (event: T) => void): Cancel {
    const hearers = this.#hearers.get(type) ?? new Set()
    this.#hearers.set(type, hearers)
    // A function of its own for each subscription, so that the same one can subscribe twice.
    const hearer = (event: T) => hear(event)
    hearers.add(hearer)
    return () => void hearers.delete(hearer)
  }

  fire(event: object) {
    this.#queue.push([event, this.#hearersOf(event)])
    this.#channel.port2.postMessage(null)
  }

  /** For an event that only says that there is news: one that still waits to be heard says it for both. */
  fireOnce(event: object) {
    const waiting = this.#queue.find(([{ constructor }]) => constructor === event.constructor)
    if (waiting) waiting[1] = this.#hearersOf(event)
    else this.fire(event)
  }

  #hearersOf = (event: object) => [...(this.#hearers.get(event.constructor) ?? [])]

  #deliver(event: object, hearers: ((event: never) => void)[]) {
    for (const hear of hearers) {
      try {
        // Another hearer may have cancelled it since.
        if (this.#hearers.get(event.constructor)?.has(hear)) hear(event as never)
      } catch (error) {
        reportError(error)
      }
    }
  }
}

/** One hearer's failure is an uncaught error like any other, and the others still hear the event. */
function reportError(error: unknown) {
  setTimeout(() => {
    throw error
  })
}

export const eventBus = new EventBus()
