import type { RefObject } from 'preact'
import { useLayoutEffect, useState } from 'preact/hooks'
import { toUnits } from '../screen'

/** The part moves in steps of this size: most scroll events then draw nothing. */
const step = 120

/** In units from the box's own upper edge. */
export interface Part {
  from: number
  to: number
  width: number
}

export function scrollerOf(element: Element): Element {
  let parent = element.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement
  return parent ?? document.body
}

function measure(box: Element, scroller: Element): Part {
  const top = toUnits(scroller.getBoundingClientRect().top - box.getBoundingClientRect().top)
  return {
    from: Math.floor(top / step) * step,
    to: Math.ceil((top + scroller.clientHeight) / step) * step,
    width: box.clientWidth,
  }
}

/** The part of a tall box that the nearest scroller around it shows. Unknown until the box has been drawn. */
export function usePartInView(box: RefObject<HTMLElement | null>): Part | undefined {
  const [part, setPart] = useState<Part>()
  const [scroller, setScroller] = useState<Element>()
  const follow = () => {
    if (!box.current || !scroller) return
    const next = measure(box.current, scroller)
    setPart(old => (old?.from === next.from && old.to === next.to && old.width === next.width ? old : next))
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
  }, [scroller])
  return part
}
