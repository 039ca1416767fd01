import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useState } from 'preact/hooks'
import { toUnits } from '../screen'

/** Drawn beyond both edges of the view, so that a fling finds its rows ready. */
const margin = 300
/** The drawn part moves in steps of this size: most scroll events then draw nothing. */
const step = 120
/** The margin is drawn once the phone is idle, or after so many milliseconds. */
const latestSpare = 200

/** In units from the box's own upper edge. */
interface Part {
  from: number
  to: number
  width: number
}

function scrollerOf(element: Element): Element {
  let parent = element.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement
  return parent ?? document.body
}

function measure(box: Element, scroller: Element, spare: number): Part {
  const top = toUnits(scroller.getBoundingClientRect().top - box.getBoundingClientRect().top)
  return {
    from: Math.floor((top - spare) / step) * step,
    to: Math.ceil((top + scroller.clientHeight + spare) / step) * step,
    width: box.clientWidth,
  }
}

/** The part of a tall box that the nearest scroller around it shows, with some to spare. */
export function usePartInView(box: RefObject<HTMLElement | null>, hasItems: boolean): Part {
  const [part, setPart] = useState<Part>({ from: 0, to: 0, width: 0 })
  const [scroller, setScroller] = useState<Element>()
  // The first frame with items waits only for those that it shows.
  const [spare, setSpare] = useState(0)
  useEffect(() => {
    const wait = requestIdleCallback(() => setSpare(hasItems ? margin : 0), { timeout: latestSpare })
    return () => cancelIdleCallback(wait)
  }, [hasItems])
  const follow = () => {
    if (!box.current || !scroller) return
    const next = measure(box.current, scroller, spare)
    setPart(old => (old.from === next.from && old.to === next.to && old.width === next.width ? old : next))
  }

  useLayoutEffect(() => setScroller(scrollerOf(box.current!)), [])
  // What stands above the box may have changed its height with this drawing.
  useLayoutEffect(follow)
  useLayoutEffect(() => {
    if (!scroller) return undefined
    const sizes = new ResizeObserver(follow)
    sizes.observe(scroller)
    scroller.addEventListener('scroll', follow, { passive: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', follow)
    }
  }, [scroller, spare])
  return part
}
