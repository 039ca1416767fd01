import type { ComponentChildren, CSSProperties, Key } from 'preact'
import { useMemo, useRef } from 'preact/hooks'
import { clamp } from '../../model/numbers'
import { usePartInView } from './use_part_in_view'
import styles from './virtual_lists.module.css'

// Both stand anywhere inside an element that scrolls, below and above whatever else it holds. They are as tall as
// all their items, and draw those in and near the view.

interface ItemsProps<Item> {
  items: readonly Item[]
  keyOf: (item: Item) => Key
  children: (item: Item, index: number) => ComponentChildren
}

/** Scrolling draws only the items that are new in view; the owner's own drawing draws them all again. */
function useDrawnItems<Item>(
  props: ItemsProps<Item>,
  first: number,
  end: number,
  placeOf?: (index: number) => CSSProperties,
): ComponentChildren[] {
  const drawn = useMemo(() => new Map<number, ComponentChildren>(), [props])
  for (const index of drawn.keys()) if (index < first || index >= end) drawn.delete(index)
  return props.items.slice(first, end).map((item, at) => {
    const index = first + at
    if (!drawn.has(index))
      drawn.set(
        index,
        <div key={props.keyOf(item)} style={placeOf?.(index)}>
          {props.children(item, index)}
        </div>,
      )
    return drawn.get(index)
  })
}

interface VirtualRowsProps<Item> extends ItemsProps<Item> {
  /** In units. A row gets exactly this much room; nothing is measured. */
  rowHeight: number | ((item: Item) => number)
}

export function VirtualRows<Item>(props: VirtualRowsProps<Item>) {
  const { items, rowHeight } = props
  const box = useRef<HTMLDivElement>(null)
  const { from, to } = usePartInView(box, items.length > 0)

  /** The upper edge of each row, and the lower one of the last. */
  const edges = useMemo(() => {
    let bottom = 0
    return [0, ...items.map(item => (bottom += typeof rowHeight === 'number' ? rowHeight : rowHeight(item)))]
  }, [props])
  const first = Math.max(
    0,
    edges.findLastIndex(edge => edge <= from),
  )
  const end = edges.findLastIndex(edge => edge < to) + 1
  const placeOf = (index: number) => ({
    top: `${edges[index]}px`,
    height: `${edges[index + 1]! - edges[index]!}px`,
  })
  return (
    <div ref={box} class={styles.rows} style={{ height: `${edges.at(-1)}px` }}>
      {useDrawnItems(props, first, end, placeOf)}
    </div>
  )
}

interface VirtualGridProps<Item> extends ItemsProps<Item> {
  columns: number
  /** Without it the cells are square. */
  rowHeight?: number
  /** Between rows and between columns. */
  gap?: number
}

export function VirtualGrid<Item>(props: VirtualGridProps<Item>) {
  const { items, columns, gap = 0 } = props
  const box = useRef<HTMLDivElement>(null)
  const { from, to, width } = usePartInView(box, items.length > 0)

  const rowHeight = props.rowHeight ?? Math.max(1, (width + gap) / columns - gap)
  const pitch = rowHeight + gap
  const rowCount = Math.ceil(items.length / columns)
  const rowAt = (offset: number) => clamp(offset / pitch, 0, rowCount)
  const firstRow = Math.floor(rowAt(from))
  const style = {
    height: `${Math.max(0, rowCount * pitch - gap)}px`,
    paddingTop: `${firstRow * pitch}px`,
    gap: `${gap}px`,
    gridAutoRows: `${rowHeight}px`,
    gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
  }
  return (
    <div ref={box} class={styles.grid} style={style}>
      {useDrawnItems(props, firstRow * columns, Math.ceil(rowAt(to)) * columns)}
    </div>
  )
}
