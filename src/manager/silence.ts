import type { Cancel } from '../eventbus/event_bus'

const stops = new Set<() => void>()

/** For whatever can play or record: how it is ended. */
export function whenSilenced(stop: () => void): Cancel {
  stops.add(stop)
  return () => void stops.delete(stop)
}

/**
 * Ends every voice, spoken text, video, player and held recording: when a screen opens, the tab changes or the user
 * signs out. It is no event, which would come a turn later and end what the new screen has just begun.
 */
export function silence() {
  for (const stop of stops) stop()
}
