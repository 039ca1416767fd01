import { useEffect, useReducer, useRef } from 'preact/hooks'
import { eventBus, type EventClass } from '../eventbus/event_bus'

/** Hears an event for as long as the component is on screen. */
export function useEvent<T extends object>(type: EventClass<T>, hear: (event: T) => void) {
  const latest = useRef(hear)
  latest.current = hear
  useEffect(() => eventBus.on(type, event => latest.current(event)), [type])
}

/** Draws the component again, for what changes in place. */
export function useRedraw(): () => void {
  return useReducer<number, void>(count => count + 1, 0)[1]
}
