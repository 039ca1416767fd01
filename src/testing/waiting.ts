import { vi } from 'vitest'
import { eventBus } from '../eventbus/event_bus'

/** Left alone, vitest gives up after a second, which a busy machine may need for nothing at all. */
const patiently = { timeout: 20_000, interval: 20 }

/** Tries `check` until it doesn't throw. */
export const soon = <T>(check: () => T | Promise<T>) => vi.waitFor(check, patiently)

/** Asks `isSo` until it says yes. */
export const until = <T>(isSo: () => T | Promise<T>) => vi.waitUntil(isSo, patiently)

const lastInLine = () =>
  new Promise<void>(resolve => {
    class Marker {
      readonly resolve = resolve
    }
    const cancel = eventBus.on(Marker, marker => {
      cancel()
      marker.resolve()
    })
    eventBus.fire(new Marker())
  })

/** Until all that has been fired is heard, and what its hearers fire at once. A timer may overtake the bus. */
export const eventsDelivered = () => lastInLine().then(lastInLine)
