import type { TargetedMouseEvent, TargetedPointerEvent } from 'preact'
import { useEffect, useMemo, useRef } from 'preact/hooks'

/** In milliseconds. */
export const longPress = 500
/** A finger that moves further scrolls or drags. In pixels of the screen. */
const tremble = 10

/** Presses that an element has taken on their way out: of several that can be held, the innermost is meant. */
const taken = new WeakSet<Event>()

/**
 * Handlers for an element that does something else when it's held, or clicked with the right button. Its `onClick`
 * hears nothing of such a press.
 */
export function useLongPress(onLongPress?: () => void) {
  const latest = useRef(onLongPress)
  latest.current = onLongPress
  const handlers = useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let start = { x: 0, y: 0 }
    let isHeld = false
    const leave = () => clearTimeout(timer)
    const hold = () => {
      leave()
      // Some phones report a held finger themselves, too.
      if (isHeld) return
      isHeld = true
      latest.current?.()
    }
    const take = (event: Event) => {
      if (!latest.current || taken.has(event)) return false
      taken.add(event)
      return true
    }
    return {
      onPointerDown(event: TargetedPointerEvent<HTMLElement>) {
        leave()
        start = { x: event.x, y: event.y }
        isHeld = false
        if (event.button === 0 && take(event)) timer = setTimeout(hold, longPress)
      },
      onPointerMove({ x, y }: TargetedPointerEvent<HTMLElement>) {
        if (Math.hypot(x - start.x, y - start.y) > tremble) leave()
      },
      onPointerUp: leave,
      onPointerCancel: leave,
      onPointerLeave: leave,
      onContextMenu(event: TargetedMouseEvent<HTMLElement>) {
        event.preventDefault()
        // A key that asks for the menu follows no press.
        if (event.button < 0) isHeld = false
        if (take(event)) hold()
      },
      onClickCapture(event: TargetedMouseEvent<HTMLElement>) {
        // A key's click follows no press.
        if (isHeld && event.detail > 0) {
          event.preventDefault()
          event.stopPropagation()
        }
      },
    }
  }, [])
  // What goes while it is held has no menu: a message can be recalled or deleted under the finger.
  useEffect(() => handlers.onPointerUp, [handlers])
  return handlers
}
