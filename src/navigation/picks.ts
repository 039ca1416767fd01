import { type Cancel, eventBus, type EventClass } from '../eventbus/event_bus'
import type { AnyPageState } from './page_state'

const waiting = new Map<EventClass<object>, Cancel>()

/**
 * Pickers tell everybody what was picked, and it is meant for one. A screen calls this just before it opens a picker,
 * in place of `listen`: the next pick of that type is then its own, unless another screen opens a picker first.
 */
export function hearPick<T extends object>(
  screen: AnyPageState,
  type: EventClass<T>,
  hear: (event: T) => void,
) {
  waiting.get(type)?.()
  const cancel = eventBus.on(type, event => {
    cancel()
    hear(event)
  })
  waiting.set(type, cancel)
  screen.endWith(cancel)
}
