import type { JSX } from 'preact'
import { useState } from 'preact/hooks'

/** The rows of a list that grows by pages. An item's row is made once, so that a new page costs only its own rows. */
export function useDrawnOnce<Item extends object>(items: readonly Item[], draw: (item: Item) => JSX.Element) {
  const [rows] = useState(() => new WeakMap<Item, JSX.Element>())
  return items.map(item => {
    if (!rows.has(item)) rows.set(item, draw(item))
    return rows.get(item)
  })
}
