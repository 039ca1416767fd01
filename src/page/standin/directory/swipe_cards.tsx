import type { ComponentChildren } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { toUnits } from '../../../widget/screen'
import styles from './swipe_cards.module.css'

/** In units: from here on a press is a drag. */
const slop = 8
/** The share of its own length by which a card must be moved to fly off. */
const threshold = 0.25
/** In milliseconds. */
const flightTime = 220
/** In degrees, for each unit that a card is moved sideways. */
const tilt = 0.05

/** Its owner keeps one, and the stack fills it in. */
export interface SwipeHandle {
  throwTop?: () => void
}

interface SwipeCardsProps {
  count: number
  card: (index: number) => ComponentChildren
  /** A small pile that is flipped up or down, and begins anew after its last card. */
  isPile?: boolean
  /** Comes into view behind the last card. */
  end?: ComponentChildren
  handle?: SwipeHandle
}

/** Cards that are thrown away one by one. Only the top ones are drawn, and a drag draws nothing again. */
export function SwipeCards({ count, card, isPile = false, end, handle }: SwipeCardsProps) {
  const [thrown, setThrown] = useState(0)
  const stack = useRef<HTMLDivElement>(null)
  const gesture = useRef({ start: undefined as number | undefined, offset: 0, isFlying: false }).current
  const left = isPile ? count : count - thrown
  const canThrow = left > (isPile ? 1 : 0)

  const top = () => stack.current!.lastElementChild as HTMLElement
  const positionOf = (event: PointerEvent) => toUnits(isPile ? event.clientY : event.clientX)
  const lengthOf = (element: HTMLElement) => (isPile ? element.clientHeight : element.clientWidth)
  const transformAt = (offset: number) =>
    isPile ? `translateY(${offset}px)` : `translateX(${offset}px) rotate(${offset * tilt}deg)`

  /** Lets the top card fly off to one side, or with 0 spring back. */
  async function release(side: number) {
    // The owner's handle outlives the stack.
    if (!stack.current || gesture.isFlying || !canThrow) return
    const element = top()
    const from = { transform: transformAt(gesture.offset) }
    const to = { transform: transformAt(side * 1.4 * lengthOf(element)), opacity: side && isPile ? 0 : 1 }
    Object.assign(gesture, { start: undefined, offset: 0, isFlying: side !== 0 })
    element.style.transform = ''
    const flight = element.animate([from, to], {
      duration: flightTime,
      easing: 'ease-out',
      fill: side ? 'forwards' : 'none',
    })
    if (!side) return
    await flight.finished.catch(() => {})
    gesture.isFlying = false
    setThrown(before => before + 1)
  }
  if (handle) handle.throwTop = () => void release(-1)

  const dragging = {
    onPointerDown(event: PointerEvent) {
      if (event.isPrimary && canThrow && !gesture.isFlying) gesture.start = positionOf(event)
    },
    onPointerMove(event: PointerEvent) {
      if (gesture.start === undefined || !event.isPrimary || !event.buttons) return
      const offset = positionOf(event) - gesture.start
      if (!gesture.offset && Math.abs(offset) < slop) return
      // Captured at the press, the pointer would take the click from a button in the card.
      if (!gesture.offset) top().setPointerCapture(event.pointerId)
      gesture.offset = offset
      top().style.transform = transformAt(offset)
    },
    /** Or the browser and the screen would take the movement, too. */
    onTouchMove(event: TouchEvent) {
      if (!gesture.offset) return
      if (event.cancelable) event.preventDefault()
      event.stopPropagation()
    },
    onPointerUp() {
      const { offset } = gesture
      gesture.start = undefined
      if (offset) void release(Math.abs(offset) > threshold * lengthOf(top()) ? Math.sign(offset) : 0)
    },
    onPointerCancel() {
      gesture.start = undefined
      if (gesture.offset) void release(0)
    },
  }

  const depths = (isPile ? [2, 1, 0] : [1, 0]).filter(depth => depth < left)
  return (
    <div ref={stack} class={isPile ? styles.pile : styles.stack}>
      {end && left <= 1 && (
        <div key="end" inert={left > 0}>
          {end}
        </div>
      )}
      {depths.map(depth => (
        <div
          key={thrown + depth}
          class={styles.card}
          style={{ '--depth': depth }}
          inert={depth > 0}
          {...(depth === 0 && dragging)}
        >
          {card((thrown + depth) % count)}
        </div>
      ))}
    </div>
  )
}
