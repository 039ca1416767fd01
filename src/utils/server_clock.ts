/** In milliseconds: how far the server's clock is ahead of this phone's. */
let lead = 0

/** Hears when the server sent a reply, as its `Date` header says. Without that, the phone's own clock has to do. */
export function noteServerTime(date: string | null) {
  if (date) lead = Date.parse(date) - Date.now() || 0
}

/** In seconds, for what the server compares with its own clock. */
export const serverNowInSeconds = () => Math.floor((Date.now() + lead) / 1000)
