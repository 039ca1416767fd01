import { useRef } from 'preact/hooks'
import { RenderElementType } from '../../../model/enum/editor'
import { ElementEditAction, type Point, type RenderElement } from '../../../model/render_element'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { toUnits } from '../../../widget/screen'
import { useRedraw } from '../../../widget/use_event'
import { editElement } from '../element_edits'
import styles from './element.module.css'
import { InnerImageView, InnerTextView } from './element_content'
import { moved, resized, rotationTowards } from './frame_geometry'

const { Copy, Delete, Focus, Resize, Rotate, Translate, Unfocus } = ElementEditAction

/** A finger that has moved less, in units, still taps. */
const tapSlop = 5

/** Top left, top right, bottom left, bottom right. */
const corners = [
  { label: '删除', icon: IconType.Delete, tap: Delete, drag: Translate },
  { label: '旋转', icon: IconType.Rotate, tap: Unfocus, drag: Rotate },
  { label: '复制', icon: IconType.Copy, tap: Copy, drag: Translate },
  { label: '缩放', icon: IconType.Resize, tap: Unfocus, drag: Resize },
]

interface Drag {
  pointerId: number
  action: ElementEditAction
  last: Point
  /** The element under the finger, once that has moved. The document hears of it when the finger is lifted. */
  changed?: RenderElement
}

const placeOf = ({ clientX, clientY }: PointerEvent): Point => ({ x: toUnits(clientX), y: toUnits(clientY) })
const between = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y })

function middleOf(box: Element): Point {
  const { x, y, width, height } = box.getBoundingClientRect()
  return { x: toUnits(x + width / 2), y: toUnits(y + height / 2) }
}

interface ElementEditorProps {
  element: RenderElement
  isSelected: boolean
  isHidden: boolean
}

/** A text or picture over the video, where it is moved, resized, turned, copied and deleted. */
export function ElementEditor({ element, isSelected, isHidden }: ElementEditorProps) {
  const redraw = useRedraw()
  const frame = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag | undefined>(undefined)
  const wasDragged = useRef(false)
  const shown = drag.current?.changed ?? element

  const control = (tap: ElementEditAction, action: ElementEditAction) => ({
    onPointerDown(event: PointerEvent) {
      if (!event.isPrimary) return
      ;(event.currentTarget as Element).setPointerCapture(event.pointerId)
      drag.current = { pointerId: event.pointerId, action, last: placeOf(event) }
      wasDragged.current = false
    },
    onClick({ detail }: MouseEvent) {
      // A key's click follows no press.
      if (!wasDragged.current || detail === 0) editElement(tap, element)
    },
  })

  const follow = (event: PointerEvent) => {
    const held = drag.current
    if (held?.pointerId !== event.pointerId) return
    const finger = placeOf(event)
    const by = between(held.last, finger)
    if (!held.changed && Math.hypot(by.x, by.y) < tapSlop) return
    const before = held.changed ?? element
    if (held.action === Rotate) {
      const fromMiddle = between(middleOf(frame.current!), finger)
      held.changed = before.copyWith({ rotation: rotationTowards(fromMiddle, before.size, element.rotation) })
    } else if (held.action === Resize) held.changed = resized(before, by)
    else held.changed = isSelected ? moved(before, by) : before
    held.last = finger
    wasDragged.current = true
    redraw()
  }

  const release = ({ pointerId }: PointerEvent) => {
    const held = drag.current
    if (held?.pointerId !== pointerId) return
    drag.current = undefined
    if (held.changed) editElement(held.action, held.changed)
  }

  const { position, size, rotation } = shown
  const isText = element.type === RenderElementType.Text
  const name = isText ? `文字：${element.text}` : '图片'
  return (
    <div
      ref={frame}
      class={styles.frame}
      role="group"
      aria-label={name}
      hidden={isHidden}
      style={{
        width: `${size.width}px`,
        height: `${size.height}px`,
        transform: `translate(${position.x}px, ${position.y}px) rotate(${rotation}rad)`,
      }}
      onPointerMove={follow}
      onPointerUp={release}
      onPointerCancel={release}
      // Chromium would take a quick drag for a fling, and the next tap for the wish to stop that.
      onTouchMove={event => wasDragged.current && event.cancelable && event.preventDefault()}
    >
      <button
        class={styles.box}
        aria-label={name}
        aria-pressed={isSelected}
        {...control(isSelected ? Unfocus : Focus, Translate)}
      >
        {isText ? <InnerTextView element={shown} /> : <InnerImageView element={shown} />}
      </button>
      {isSelected &&
        corners.map(({ label, icon, tap, drag: action }) => (
          <button key={label} class={styles.corner} aria-label={label} {...control(tap, action)}>
            <CustomIcon iconType={icon} iconWidth={14} iconColor="#fff" strokeWidth={1.5} />
          </button>
        ))}
    </div>
  )
}
