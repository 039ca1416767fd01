import { clamp } from '../../model/numbers'
import { Fling } from '../gestures/fling'
import { toUnits } from '../screen'
import { releasePress } from '../shell/press_feedback'

/** A finger that has moved this far sideways drags. In units. */
const slop = 8

/** Touches that have closed an open row: they are no tap on any row. */
const closingTouches = new WeakSet<Event>()
/** One row of the whole app is open at a time. */
let closeOpenRow: (() => void) | undefined

interface Drag {
  startX: number
  startY: number
  startRatio: number
  fling: Fling
  isMoving: boolean
}

/** How a swipe row follows the finger. It only writes `--slide`: nothing is drawn again. */
export class Slide {
  #row: HTMLElement | null = null
  #ratio = 0
  #drag: Drag | undefined
  #isTap = true

  constructor(private readonly paneWidth: number) {}

  attach = (row: HTMLElement | null) => void (this.#row = row)

  open = () => {
    if (closeOpenRow !== this.close) closeOpenRow?.()
    closeOpenRow = this.close
    this.#show(1)
    addEventListener('pointerdown', this.#closeFromOutside, true)
    addEventListener('focusin', this.#closeFromOutside, true)
    // A finger that scrolls is heard as it lands. The scroll event would also tell of the browser's own scrolling.
    addEventListener('wheel', this.close, { passive: true })
  }

  close = () => {
    if (closeOpenRow === this.close) closeOpenRow = undefined
    this.#show(0)
    removeEventListener('pointerdown', this.#closeFromOutside, true)
    removeEventListener('focusin', this.#closeFromOutside, true)
    removeEventListener('wheel', this.close)
  }

  press = (event: PointerEvent) => {
    if (!event.isPrimary || event.button !== 0) return
    const [x, y] = [toUnits(event.x), toUnits(event.y)]
    const startRatio = this.#ratio
    const fling = new Fling(x, event.timeStamp)
    this.#drag = { startX: x, startY: y, startRatio, fling, isMoving: false }
    this.#isTap = !closingTouches.has(event) && (startRatio === 0 || isOnAction(event))
  }

  move = (event: PointerEvent) => {
    const drag = this.#drag
    // A mouse that was let go outside the row has not told it.
    if (!drag || !event.isPrimary || !event.buttons) return
    const x = toUnits(event.x)
    const sideways = x - drag.startX
    if (!drag.isMoving) {
      if (Math.abs(sideways) < Math.max(slop, Math.abs(toUnits(event.y) - drag.startY))) return
      this.#beginToMove(drag, event)
    }
    drag.fling.move(x, event.timeStamp)
    this.#show(clamp(drag.startRatio - sideways / this.paneWidth, 0, 1))
  }

  /** Or Chromium takes a quick swipe for a fling, and the next tap for the touch that stops it. */
  keepTouch = (event: TouchEvent) => {
    if (!this.#drag?.isMoving) return
    if (event.cancelable) event.preventDefault()
    // A closed row has nothing to show at its start: there the whole screen may follow the finger.
    if (this.#drag.startRatio || this.#ratio) event.stopPropagation()
  }

  release = (event: PointerEvent) => {
    const drag = this.#drag
    if (!drag || !event.isPrimary) return
    this.#drag = undefined
    this.#row?.removeAttribute('data-dragged')
    if (!drag.isMoving) {
      const isScrolling = event.type === 'pointercancel'
      if (drag.startRatio === 1 && (isScrolling || !isOnAction(event))) this.close()
      return
    }
    const flung = drag.fling.directionAt(event.timeStamp)
    if (flung ? flung < 0 : this.#ratio > 0.5) this.open()
    else this.close()
  }

  click = (event: MouseEvent) => {
    // A key's click follows no press.
    if (this.#isTap || event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
  }

  #beginToMove(drag: Drag, { currentTarget, pointerId }: PointerEvent) {
    const moved = currentTarget as Element
    drag.isMoving = true
    this.#isTap = false
    moved.setPointerCapture(pointerId)
    releasePress(moved)
    this.#row?.setAttribute('data-dragged', '')
  }

  #closeFromOutside = (event: Event) => {
    if (this.#row?.contains(event.target as Node)) return
    closingTouches.add(event)
    this.close()
  }

  #show(ratio: number) {
    this.#ratio = ratio
    this.#row?.style.setProperty('--slide', String(ratio))
  }
}

const isOnAction = ({ target }: Event) => (target as Element).matches('[data-action]')
