/*
 * Shows one element as a bar on the time line and tells taps from drags. While a finger drags, the
 * changed element lives only in this component's state; letting go hands it to the composition,
 * and then the app hears of it. Press, move, release and click share one record of the hold, which
 * the click reads last.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { filters } from '../../../../../model/editor_filters'
import { RenderElementType } from '../../../../../model/enum/editor'
import type { RenderElement } from '../../../../../model/render_element'
import { toUnits } from '../../../../../widget/screen'
import type { Composition } from '../composition'
import { dragged, type Grip } from '../placing'
import styles from './line.module.css'
import { placeOf, px, timeOf } from './scale'

/** In units: a bar with the gap below it. */
export const rowHeight = 32
/** In units. A finger that has moved less has tapped. */
const slop = 4

const kinds: Record<RenderElementType, { color: string; label: (element: RenderElement) => string }> = {
  [RenderElementType.Text]: { color: '#ffdf80', label: ({ text }) => text },
  [RenderElementType.Image]: { color: '#ffc2ad', label: () => '图片' },
  [RenderElementType.Music]: { color: '#a9dcff', label: ({ audioName }) => audioName || '音乐' },
  [RenderElementType.Audio]: { color: '#a8ebc6', label: () => '录音' },
  [RenderElementType.Filter]: { color: '#d5c4ff', label: ({ filterType }) => filters[filterType].name },
}

/** A selected one can be moved along the time line, and made longer or shorter at both ends. */
export function ElementBar({ composition, element }: { composition: Composition; element: RenderElement }) {
  const { timeline, selection, host } = composition
  const isSelected = selection.element === element.id
  const bar = useRef<HTMLButtonElement>(null)
  const hold = useRef<{ grip: Grip; x: number; hasMoved: boolean }>(undefined)
  // Set only during a drag. Losing the pointer clears it, so a gesture that is cancelled falls
  // back to `element` and the composition never hears of it.
  const [underFinger, setUnderFinger] = useState<RenderElement>()
  const shown = underFinger ?? element
  const { color, label } = kinds[element.type]

  // A new one may lie below the rows that are seen. Sideways the line belongs to the video's position.
  useEffect(() => {
    const line = bar.current!.closest(`.${styles.line}`)!
    const hidden = bar.current!.getBoundingClientRect().bottom - line.getBoundingClientRect().bottom
    if (hidden > 0) line.scrollTop += toUnits(hidden) + slop
  }, [element.row])

  const grasp = ({ target, clientX, pointerId }: PointerEvent) => {
    const { grip = 'middle' } = (target as HTMLElement).dataset
    // Without a hold the moves that follow are ignored, so a bar that isn't selected can only be
    // tapped.
    hold.current = isSelected ? { grip: grip as Grip, x: clientX, hasMoved: false } : undefined
    if (isSelected) bar.current!.setPointerCapture(pointerId)
  }
  const draggedTo = ({ clientX, pointerId }: PointerEvent) => {
    const held = hold.current
    if (!held || !bar.current!.hasPointerCapture(pointerId)) return undefined
    const distance = toUnits(clientX - held.x)
    // Stays true once set: a finger that comes back to where it began is still dragging, and its
    // click is no tap.
    held.hasMoved ||= Math.abs(distance) > slop
    // Reckoned from the untouched `element` and the whole distance since the press, so moves don't
    // add up. 30 units to the right are 500000 µs.
    return held.hasMoved ? dragged(element, held.grip, timeOf(distance), timeline.duration) : undefined
  }
  const drop = (event: PointerEvent) => {
    const changed = draggedTo(event)
    // A drag that ends where it began changes nothing, so neither the composition nor the app is
    // troubled.
    if (!changed || (changed.start === element.start && changed.length === element.length)) return
    host.emit({ element: composition.setElement(changed).toJson() })
  }
  const tap = ({ clientX }: MouseEvent) => {
    const wasDragged = hold.current?.hasMoved
    // Cleared here and not in `drop`, because the click comes after the release and must still see
    // whether the bar was dragged.
    hold.current = undefined
    if (wasDragged) return
    composition.select({ element: element.id })
    const place = placeOf(bar.current!, clientX, bar.current!.getBoundingClientRect().top)
    host.emit({ clickElement: { elementId: element.id, ...place } })
  }

  return (
    <button
      ref={bar}
      class={styles.bar}
      style={{
        left: px(shown.start),
        width: px(shown.length),
        top: `${shown.row * rowHeight}px`,
        background: color,
      }}
      aria-pressed={isSelected}
      onPointerDown={grasp}
      onPointerMove={event => setUnderFinger(draggedTo(event))}
      onPointerUp={drop}
      onLostPointerCapture={() => setUnderFinger(undefined)}
      onClick={tap}
    >
      <span>{label(element)}</span>
      {isSelected && ['start', 'end'].map(grip => <i key={grip} data-grip={grip} />)}
    </button>
  )
}
