import { useEffect } from 'preact/hooks'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { nowInSeconds } from '../../model/time'
import { isInFront } from '../../utils/lifecycle'
import { formatChatTimeStamp, formatTimeStamp, nextAge, nextMidnight } from '../../utils/time_labels'
import { useRedraw } from '../use_event'

/** A browser's timer holds no more than some 24 days. In seconds. */
const longestWait = 86_400

/** How each label on screen is drawn again, and when it has to be. Times are in seconds. */
const labels = new Map<() => void, number>()
let timer: ReturnType<typeof setTimeout> | undefined
/** One timer serves them all. */
let wakesAt = Infinity

function wakeAt(time: number) {
  clearTimeout(timer)
  wakesAt = time
  if (time < Infinity) timer = setTimeout(redrawOld, Math.min(time - nowInSeconds(), longestWait) * 1000)
}

function redrawOld() {
  let next = Infinity
  for (const [redraw, time] of labels) {
    if (time > nowInSeconds()) next = Math.min(next, time)
    else if (isInFront()) redraw()
  }
  wakeAt(next)
}

// The timer stands still while the phone sleeps, and what nobody saw was left as it was.
eventBus.on(AppLifecycleStateChangeEvent, ({ state }) => state === 'resumed' && redrawOld())

/** Calls `redraw` at that time, or when the user is back; until that is cancelled, maybe several times. */
export function redrawAt(time: number, redraw: () => void): Cancel {
  labels.set(redraw, time)
  if (time < wakesAt) wakeAt(time)
  return () => void labels.delete(redraw)
}

/** Draws the label again at that time. */
function useRedrawAt(time: number) {
  const redraw = useRedraw()
  useEffect(() => redrawAt(time, redraw), [time])
}

interface LabelProps {
  /** In seconds since the epoch. */
  at: number
}

interface TimeLabelProps extends LabelProps {
  format?: typeof formatChatTimeStamp
  hideTailWhenShowDate?: boolean
}

/** The day and the time of day, which are told in other words tomorrow. */
export function TimeLabel({ at, format = formatChatTimeStamp, hideTailWhenShowDate }: TimeLabelProps) {
  useRedrawAt(nextMidnight())
  return <>{format(at, { hideTailWhenShowDate })}</>
}

/** How long ago it was. */
export function AgeLabel({ at }: LabelProps) {
  useRedrawAt(nextAge(at))
  return <>{formatTimeStamp(at)}</>
}
