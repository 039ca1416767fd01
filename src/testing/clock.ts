import { vi } from 'vitest'

/** For tests: time that only passes in `play`. */
export function useOwnClock() {
  const toFake = [
    'setTimeout',
    'clearTimeout',
    'setInterval',
    'clearInterval',
    'Date',
    'performance',
  ] as const
  vi.useFakeTimers({ toFake: [...toFake], now: Date.UTC(2026, 0) })
}

/** Lets the clock run until some work is done: hours pass in no time, and always alike. */
export async function play<T>(work: Promise<T>): Promise<T> {
  let isDone = false
  const end = () => (isDone = true)
  work.then(end, end)
  for (;;) {
    await new Promise(resolve => setImmediate(resolve))
    if (isDone) return work
    vi.advanceTimersToNextTimer()
  }
}
