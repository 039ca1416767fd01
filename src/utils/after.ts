import type { Cancel } from '../eventbus/event_bus'
import { stopwatch } from '../model/time'

/**
 * Acts once so many milliseconds have passed, to the second. The clock decides: while a phone sleeps, its timers
 * stand still.
 */
export function after(milliseconds: number, act: () => void): Cancel {
  const passed = stopwatch()
  const timer = setInterval(() => {
    if (passed() < milliseconds) return
    clearInterval(timer)
    act()
  }, 1000)
  return () => clearInterval(timer)
}
