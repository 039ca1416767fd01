/** The rows that are drawn: from `start` up to, but without, `end`. */
export interface Slice {
  start: number
  end: number
}

/** By how many rows a slice grows at a time: few enough for a frame or two of a slow phone. */
export const growth = 8

export const within = ({ start, end }: Slice, length: number): Slice => ({
  start: Math.max(0, start),
  end: Math.min(length, end),
})

/**
 * Where a slice lies after its list has changed: around those of its rows that are left, and with the first new rows
 * if it reached the end. Nothing when none is left.
 */
export function followSlice<Row>(
  slice: Slice,
  before: readonly Row[],
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
): Slice | undefined {
  const keys = new Set(before.slice(slice.start, slice.end).map(keyOf))
  const wasDrawn = (row: Row) => keys.has(keyOf(row))
  const start = rows.findIndex(wasDrawn)
  if (start < 0) return undefined
  const end = rows.findLastIndex(wasDrawn) + 1
  return within({ start, end: slice.end === before.length ? end + growth : end }, rows.length)
}

/** The last rows that fill a height. */
export function lastScreenful<Row>(
  rows: readonly Row[],
  height: number,
  heightOf: (row: Row) => number,
): Slice {
  let start = rows.length
  for (let filled = 0; start > 0 && filled < height;) filled += heightOf(rows[--start]!)
  return { start, end: rows.length }
}

/** The rows from `start` on that fill a height, or all that are left. */
export function screenfulFrom<Row>(
  start: number,
  rows: readonly Row[],
  height: number,
  heightOf: (row: Row) => number,
): Slice {
  let end = start
  for (let filled = 0; end < rows.length && filled < height;) filled += heightOf(rows[end++]!)
  return { start, end }
}
