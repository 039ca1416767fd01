/**
 * In milliseconds: a reply or a transfer of which nothing has moved for so long has failed. A dead connection doesn't
 * say so. Long jobs of the server don't need more: it accepts them at once, and pushes or streams what comes of them.
 */
export const longestStandstill = 30_000

/** In milliseconds: a file of which nothing comes for so long after a new push connection hangs on one that was lost. */
export const longestSilence = 5000

/** In milliseconds: how much later than a request's reply the push may come that tells of it, or the other way round. */
export const longestLag = 10_000

/** Acts once nobody has put it off for so many milliseconds. It can be put off for another time, too. */
export function deadline(milliseconds: number, act: () => void) {
  let timer = setTimeout(act, milliseconds)
  const cancel = () => clearTimeout(timer)
  const putOff = (time = milliseconds) => {
    cancel()
    timer = setTimeout(act, time)
  }
  return { putOff, cancel }
}
