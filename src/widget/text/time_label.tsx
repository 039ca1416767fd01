import { useEffect } from 'preact/hooks'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { nowInSeconds } from '../../model/time'
import { isInFront } from '../../utils/lifecycle'
import { formatChatTimeStamp, formatTimeStamp, nextAge, nextMidnight } from '../../utils/time_labels'
import { useRedraw } from '../use_event'

/** How each label on screen is drawn again, and when it has to be. Times are in seconds. */
const labels = new Map<() => void, number>()
let timer: ReturnType<typeof setTimeout> | undefined
/** One timer serves them all. */
let wakesAt = Infinity

function wakeAt(time: number) {
  clearTimeout(timer)
  wakesAt = time
  if (time < Infinity) timer = setTimeout(redrawOld, (time - nowInSeconds()) * 1000)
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

/** Draws the label again at that time. */
function useRedrawAt(time: number) {
  const redraw = useRedraw()
  useEffect(() => {
    labels.set(redraw, time)
    if (time < wakesAt) wakeAt(time)
    return () => void labels.delete(redraw)
  }, [time])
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
