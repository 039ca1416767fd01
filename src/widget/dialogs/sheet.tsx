import type { ComponentChildren, TargetedPointerEvent, TargetedTouchEvent } from 'preact'
import { useRef } from 'preact/hooks'
import { Fling } from '../gestures/fling'
import { toUnits } from '../screen'
import styles from './sheet.module.css'
import { releasePress } from '../shell/press_feedback'

/** A finger that has moved this far down pulls. In units. */
const slop = 8
/** A sheet that is let go after so many units closes. */
const closingPull = 60

interface SheetProps {
  /** What a screen reader says. */
  label?: string
  role?: 'dialog' | 'menu'
  class?: string
  onClose: () => void
  children: ComponentChildren
}

/** A white panel at the foot of the screen, which a finger can pull down. It is shown as an `actionSheet`. */
export function Sheet({ label, role = 'dialog', class: className = '', onClose, children }: SheetProps) {
  const touch = useRef<{ startY: number; fling: Fling } | undefined>(undefined)

  const press = ({ isPrimary, target, clientY, timeStamp }: PointerEvent) => {
    // A wheel turns under the finger.
    if (!isPrimary || (target as Element).closest('[role=listbox]')) return
    const startY = toUnits(clientY)
    touch.current = { startY, fling: new Fling(startY, timeStamp) }
  }
  const move = (event: TargetedPointerEvent<HTMLElement>) => {
    const { currentTarget: sheet, isPrimary, buttons, clientY, timeStamp, pointerId } = event
    if (!touch.current || !isPrimary || !buttons) return
    const { startY, fling } = touch.current
    const y = toUnits(clientY)
    fling.move(y, timeStamp)
    if (!('pulled' in sheet.dataset)) {
      if (y - startY < slop) return
      sheet.dataset.pulled = ''
      sheet.setPointerCapture(pointerId)
      // What lies under the finger isn't being tapped any more.
      releasePress(sheet)
    }
    sheet.style.translate = `0 ${Math.max(0, y - startY)}px`
  }
  /** Or Chromium takes a quick pull for a fling, and the next tap for the touch that stops it. */
  const keepTouch = (event: TargetedTouchEvent<HTMLElement>) => {
    if ('pulled' in event.currentTarget.dataset && event.cancelable) event.preventDefault()
  }
  const release = (event: TargetedPointerEvent<HTMLElement>) => {
    const { currentTarget: sheet, type, isPrimary, clientY, timeStamp } = event
    if (!touch.current || !isPrimary) return
    const { startY, fling } = touch.current
    touch.current = undefined
    if (!('pulled' in sheet.dataset)) return
    delete sheet.dataset.pulled
    const flung = fling.directionAt(timeStamp)
    const isPulledDown = flung ? flung > 0 : toUnits(clientY) - startY > closingPull
    if (isPulledDown && type === 'pointerup') onClose()
    else sheet.style.translate = ''
  }

  return (
    <div
      class={`${styles.sheet} ${className}`}
      role={role}
      aria-label={label}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
      onTouchMove={keepTouch}
    >
      {children}
    </div>
  )
}
