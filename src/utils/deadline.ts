/**
 * In milliseconds: a reply or a transfer of which nothing has moved for so long has failed. A dead connection doesn't
 * say so. Long jobs of the server don't need more: it accepts them at once, and pushes or streams what comes of them.
 */
export const longestStandstill = 30_000

/** In milliseconds: how much later than a request's reply the push may come that tells of it, or the other way round. */
export const longestLag = 10_000

/** Acts once nobody has put it off for so many milliseconds. `hurry` leaves it less time until then. */
export function deadline(milliseconds: number, act: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let end = Infinity
  const cancel = () => clearTimeout(timer)
  const wait = (time: number) => {
    cancel()
    end = performance.now() + time
    timer = setTimeout(act, time)
  }
  const putOff = () => wait(milliseconds)
  const hurry = (time: number) => performance.now() + time < end && wait(time)
  putOff()
  return { putOff, hurry, cancel }
}
