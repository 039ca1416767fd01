import { nowInSeconds, setTime } from '../model/time'

/** Hears when the server sent a reply, as its `Date` header says. */
export function noteServerTime(date: string | null) {
  const time = Date.parse(date ?? '')
  if (time) setTime(time)
}

/** What the server compares with its own clock. */
export const serverNowInSeconds = nowInSeconds
