import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { isInFront } from '../../utils/lifecycle'

const stops = new Set<() => void>()
const recordings = new Set<symbol>()

/** For whatever can play or record: how it is ended. */
export function whenSilenced(stop: () => void): Cancel {
  stops.add(stop)
  return () => void stops.delete(stop)
}

/**
 * Ends every voice, spoken text, video, player and held recording: when a screen opens, the tab changes, or the user
 * leaves the app or signs out. It is no event, which would come a turn later and end what the new screen has just begun.
 */
export function silence() {
  for (const stop of stops) stop()
}
eventBus.on(AppLifecycleStateChangeEvent, ({ state }) => state === 'inactive' && silence())

/** A recording begins. Until it's over no voice does, which would be recorded, too. */
export function silenceForRecording(): Cancel {
  silence()
  const recording = Symbol()
  recordings.add(recording)
  return () => void recordings.delete(recording)
}

export const isRecording = (): boolean => recordings.size > 0

/** Whether a voice may begin: not in the background, nor during a recording. Ask before playing unasked. */
export const mayBeginSound = (): boolean => isInFront() && !isRecording()
