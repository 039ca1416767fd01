import { Fling } from '../gestures/fling'
import { isPageEnlarged } from './enlarged_page'
import { edgeSlack, toUnits } from '../screen'
import { dragSideways } from './transitions'
import { releasePress } from './press_feedback'

/** A swipe that begins so near to the left edge drags the screen away. In units. */
const edge = 20
/** A finger that has moved this far sideways drags. In units. */
const slop = 8

interface BackSwipe {
  /** Whether there is a screen to go back to, and this one stands still in front of it. */
  canBegin: () => boolean
  /** The screen below must be seen from now on. */
  begin: () => void
  /** The finger has left, or the phone has taken the swipe for its own. */
  end: (isOut: boolean) => void
}

/**
 * Lets a finger drag a screen out to the right. Whatever takes such a drag for itself comes first: by `touch-action`,
 * by keeping the event, or since it can still be scrolled that way.
 */
export function followBackSwipe(screen: HTMLElement, { canBegin, begin, end }: BackSwipe) {
  let start: { x: number; y: number; fling: Fling } | undefined
  /** Its width, while it is dragged. */
  let width = 0

  const touch = ({ touches, timeStamp }: TouchEvent) => {
    const [x, y] = [toUnits(touches[0]!.clientX), toUnits(touches[0]!.clientY)]
    const isAtEdge = x - toUnits(screen.getBoundingClientRect().left) < edge
    if (width) finish(false)
    // On an enlarged page a finger moves what is seen of it.
    const isAlone = touches.length === 1 && !isPageEnlarged()
    start = isAlone && isAtEdge && canBegin() ? { x, y, fling: new Fling(x, timeStamp) } : undefined
    if (start) screen.addEventListener('touchmove', move, { passive: false })
  }
  const move = (event: TouchEvent) => {
    // A screen that closes meanwhile goes its own way, and what lies below comes back with it.
    if (!start || screen.dataset.leaving) return
    const [x, y] = [toUnits(event.touches[0]!.clientX), toUnits(event.touches[0]!.clientY)]
    const [right, down] = [x - start.x, Math.abs(y - start.y)]
    if (!width) {
      if (Math.max(Math.abs(right), down) < slop) return
      if (right <= down || isTaken(event.target as Element, screen)) {
        start = undefined
        return
      }
      width = screen.clientWidth
      releasePress(screen)
      begin()
    }
    event.preventDefault()
    start.fling.move(x, event.timeStamp)
    dragSideways(screen, Math.max(0, right / width))
  }
  const release = ({ type, changedTouches, timeStamp }: TouchEvent) => {
    screen.removeEventListener('touchmove', move)
    if (!width || !start) return
    const flung = start.fling.directionAt(timeStamp)
    const offset = toUnits(changedTouches[0]!.clientX) - start.x
    finish(type === 'touchend' && (flung ? flung > 0 : offset > width / 2))
  }
  const finish = (isOut: boolean) => {
    width = 0
    start = undefined
    end(isOut)
  }

  const isHeardOnly = { passive: true }
  screen.addEventListener('touchstart', touch, isHeardOnly)
  screen.addEventListener('touchend', release, isHeardOnly)
  screen.addEventListener('touchcancel', release, isHeardOnly)
}

function isTaken(target: Element, screen: HTMLElement): boolean {
  for (let element = target; element !== screen; element = element.parentElement!)
    if (element.scrollLeft > edgeSlack || getComputedStyle(element).touchAction === 'none') return true
  return false
}
