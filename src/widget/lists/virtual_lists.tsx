import type { ComponentChildren, CSSProperties, Key } from 'preact'
import { useEffect, useMemo, useRef } from 'preact/hooks'
import { clamp } from '../../model/numbers'
import { useRedraw } from '../use_event'
import { type Part, usePartInView } from './use_part_in_view'
import styles from './virtual_lists.module.css'

// Both stand anywhere inside an element that scrolls, below and above whatever else it holds. They are as tall as
// all their items, and draw those in and near the view.

/** Drawn beyond both edges of the view, so that a fling finds its rows ready. In units. */
const margin = 300
/** What is new there is drawn once the phone is idle, or after so many milliseconds. */
const latestSpare = 200

interface ItemsProps<Item> {
  items: readonly Item[]
  keyOf: (item: Item) => Key
  children: (item: Item, index: number) => ComponentChildren
}

/** Lines of items, from the first one to before the last. */
type Lines = [first: number, end: number]

/**
 * The lines to be drawn. New items hold up a frame only where they are seen: in the margin they are drawn a moment
 * later, or when the user scrolls.
 */
function useLinesToDraw<Item>(
  { items, keyOf }: ItemsProps<Item>,
  columns: number,
  part: Part | undefined,
  linesIn: (from: number, to: number) => Lines,
): Lines {
  const redraw = useRedraw()
  const last = useRef<{ items?: readonly Item[]; part?: Part; keys: Set<Key> }>({ keys: new Set() })
  const keysOf = (first: number, end = first + 1) => items.slice(first * columns, end * columns).map(keyOf)
  const isKnown = (line: number) => keysOf(line).every(key => last.current.keys.has(key))

  const near = part ? linesIn(part.from - margin, part.to + margin) : ([0, 0] as Lines)
  let [first, end] = near
  if (part && (last.current.items !== items || !last.current.part)) {
    const seen = linesIn(part.from, part.to)
    while (first < seen[0] && !isKnown(first)) first++
    while (end > seen[1] && !isKnown(end - 1)) end--
  }
  last.current = { items, part, keys: new Set(keysOf(first, end)) }

  const isComplete = first === near[0] && end === near[1]
  useEffect(() => {
    if (isComplete) return undefined
    const wait = requestIdleCallback(redraw, { timeout: latestSpare })
    return () => cancelIdleCallback(wait)
  })
  return [first, end]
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
  const part = usePartInView(box)

  /** The upper edge of each row, and the lower one of the last. */
  const edges = useMemo(() => {
    let bottom = 0
    return [0, ...items.map(item => (bottom += typeof rowHeight === 'number' ? rowHeight : rowHeight(item)))]
  }, [props])
  const [first, end] = useLinesToDraw(props, 1, part, (from, to) => [
    Math.max(
      0,
      edges.findLastIndex(edge => edge <= from),
    ),
    Math.min(items.length, edges.findLastIndex(edge => edge < to) + 1),
  ])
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
  const part = usePartInView(box)

  const rowHeight = props.rowHeight ?? Math.max(1, ((part?.width ?? 0) + gap) / columns - gap)
  const pitch = rowHeight + gap
  const rowCount = Math.ceil(items.length / columns)
  const rowAt = (offset: number) => clamp(offset / pitch, 0, rowCount)
  const [firstRow, endRow] = useLinesToDraw(props, columns, part, (from, to) => [
    Math.floor(rowAt(from)),
    Math.ceil(rowAt(to)),
  ])
  const style = {
    height: `${Math.max(0, rowCount * pitch - gap)}px`,
    paddingTop: `${firstRow * pitch}px`,
    gap: `${gap}px`,
    gridAutoRows: `${rowHeight}px`,
    gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
  }
  return (
    <div ref={box} class={styles.grid} style={style}>
      {useDrawnItems(props, firstRow * columns, endRow * columns)}
    </div>
  )
}
