import type { TargetedMouseEvent, TargetedPointerEvent } from 'preact'
import { useMemo, useRef } from 'preact/hooks'

/** In milliseconds. */
const longPress = 500
/** A finger that moves further scrolls or drags. In pixels of the screen. */
const tremble = 10

/**
 * Handlers for an element that does something else when it's held, or clicked with the right button. Its `onClick`
 * hears nothing of such a press.
 */
export function useLongPress(onLongPress?: () => void) {
  const latest = useRef(onLongPress)
  latest.current = onLongPress
  return useMemo(() => {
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
    return {
      onPointerDown({ x, y, button }: TargetedPointerEvent<HTMLElement>) {
        leave()
        start = { x, y }
        isHeld = false
        if (button === 0 && latest.current) timer = setTimeout(hold, longPress)
      },
      onPointerMove({ x, y }: TargetedPointerEvent<HTMLElement>) {
        if (Math.hypot(x - start.x, y - start.y) > tremble) leave()
      },
      onPointerUp: leave,
      onPointerCancel: leave,
      onPointerLeave: leave,
      onContextMenu(event: TargetedMouseEvent<HTMLElement>) {
        event.preventDefault()
        hold()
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
}
