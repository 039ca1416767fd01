import type { Cancel } from '../eventbus/event_bus'
import { stopwatch } from '../model/time'

/** In milliseconds between two looks at the clock: a phone whose looks lie further apart has slept. */
const longestNap = 5000
/** In milliseconds: whoever has slept hears what was pushed meanwhile only with a new connection. */
const catchingUp = 10_000

/**
 * Acts once so many milliseconds have passed, to the second. The clock decides: while a phone sleeps, its timers
 * stand still. One that has just woken hears first what has happened, before it judges that nothing did.
 */
export function after(milliseconds: number, act: () => void): Cancel {
  const passed = stopwatch()
  let lastLook = 0
  let hasCaughtUp = 0
  const timer = setInterval(() => {
    const now = passed()
    if (now - lastLook > longestNap) hasCaughtUp = now + catchingUp
    lastLook = now
    if (now < Math.max(milliseconds, hasCaughtUp)) return
    clearInterval(timer)
    act()
  }, 1000)
  return () => clearInterval(timer)
}
