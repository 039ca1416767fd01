/** Acts once nobody has put it off for so many milliseconds. */
export function deadline(milliseconds: number, act: () => void) {
  let timer = setTimeout(act, milliseconds)
  const cancel = () => clearTimeout(timer)
  const putOff = () => {
    cancel()
    timer = setTimeout(act, milliseconds)
  }
  return { putOff, cancel }
}
