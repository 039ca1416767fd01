import { nowInSeconds, setTime } from '../model/time'

/**
 * Hears when the server sent a reply, as its `Date` header says in whole seconds. That was at some moment of the
 * exchange, which has taken so many milliseconds.
 */
export function noteServerTime(date: string | null, duration: number) {
  const time = Date.parse(date ?? '')
  if (time) setTime(time, time + 1000 + duration)
}

/** What the server compares with its own clock. */
export const serverNowInSeconds = nowInSeconds
