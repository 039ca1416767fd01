import type { RefObject } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'

/** From here on the next page is loaded, in units before the end. */
export const nearEnd = 200
/** No finger rests quite still. In pixels. */
const tremble = 4

/** What the list has below the screen, in units. */
export const leftBelow = ({ scrollHeight, clientHeight, scrollTop }: HTMLElement) =>
  scrollHeight - clientHeight - scrollTop

/**
 * Calls back while the user moves towards the end of a scroller and is near it. A list that is too short to scroll, or
 * stands at its end, fires no scroll event: so a drag upwards and a mouse wheel count, too.
 */
export function useNearEnd(
  scroller: RefObject<HTMLElement | null>,
  onNearEnd: () => void,
  distance = nearEnd,
) {
  const latest = useRef(onNearEnd)
  latest.current = onNearEnd
  const stop = useRef(() => {})
  const watched = useRef<HTMLElement | null>(null)
  // After every drawing, since a screen may show its scroller late, or another one.
  useLayoutEffect(() => {
    if (scroller.current === watched.current) return
    stop.current()
    watched.current = scroller.current
    if (scroller.current) stop.current = watchEnd(scroller.current, distance, () => latest.current())
  })
}

function watchEnd(list: HTMLElement, distance: number, onNearEnd: () => void): () => void {
  const watching = new AbortController()
  const options = { passive: true, signal: watching.signal }
  let startY = 0
  const check = () => {
    if (leftBelow(list) < distance) onNearEnd()
  }
  // A list that has just been emptied is moved to its top, which is nobody's wish for more.
  list.addEventListener('scroll', () => list.scrollTop > 0 && check(), options)
  list.addEventListener('wheel', ({ deltaY }) => deltaY > 0 && check(), options)
  list.addEventListener('touchstart', ({ touches }) => (startY = touches[0]!.clientY), options)
  list.addEventListener(
    'touchmove',
    ({ touches }) => touches[0]!.clientY < startY - tremble && check(),
    options,
  )
  return () => watching.abort()
}
