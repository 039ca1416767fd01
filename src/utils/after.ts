import type { Cancel } from '../eventbus/event_bus'

/**
 * Acts once so many milliseconds have passed, to the second. The clock decides: while a phone sleeps, its timers
 * stand still.
 */
export function after(milliseconds: number, act: () => void): Cancel {
  const end = Date.now() + milliseconds
  const timer = setInterval(() => {
    if (Date.now() < end) return
    clearInterval(timer)
    act()
  }, 1000)
  return () => clearInterval(timer)
}
