import type { JSX } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { useRedraw } from '../use_event'

/** More than a page's end has in view. Further new rows are drawn when these are seen, some in each frame. */
const rowsInFrame = 5

/** The rows of a list that grows by pages. An item's row is made once, so that a new page costs only its own rows. */
export function useDrawnOnce<Item extends object>(items: readonly Item[], draw: (item: Item) => JSX.Element) {
  const [drawn] = useState(() => ({ rows: new WeakMap<Item, JSX.Element>(), count: 0 }))
  const redraw = useRedraw()
  const rows: JSX.Element[] = []
  // In the place of rows that are seen already, all come at once: a list that shrinks for a moment loses its place.
  const room = drawn.count + rowsInFrame
  for (const item of items) {
    const row = drawn.rows.get(item) ?? (rows.length < room ? draw(item) : undefined)
    if (!row) break
    drawn.rows.set(item, row)
    rows.push(row)
  }
  drawn.count = rows.length
  const isComplete = rows.length === items.length
  useEffect(() => {
    if (!isComplete) redraw()
  })
  return rows
}
