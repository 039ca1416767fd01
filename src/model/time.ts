/**
 * Starts to count: gives how many milliseconds have passed since. The phone's clock may be put back meanwhile, and its
 * steady one stands while the phone sleeps, so whichever has gone further is right.
 */
export function stopwatch(): () => number {
  const start = Date.now()
  const steadyStart = performance.now()
  return () => Math.max(Date.now() - start, performance.now() - steadyStart)
}

let knownTime = 0
let sinceThen = () => Date.now()

const now = () => knownTime + sinceThen()

/** The server has just said between which times it is, in milliseconds. Until then, the phone's own clock has to do. */
export function setTime(earliest: number, latest: number) {
  const time = now()
  knownTime = earliest <= time && time <= latest ? time : earliest
  sinceThen = stopwatch()
}

/** Points in time are whole seconds since the epoch, as the server counts them: the phone's clock may be off. */
export const nowInSeconds = (): number => Math.floor(now() / 1000)

/** The server's time is known to within so many seconds. */
export const clockError = 5
