import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { edgeSlack } from '../screen'
import { whilePresent } from '../gestures/while_present'
import styles from './end_list.module.css'
import scrollerStyles from './end_scroller.module.css'

/** No finger rests quite still. In pixels. */
const tremble = 4
const scrollMilliseconds = 350

/** A screen's state keeps one, and its `EndList` fills it in. */
export interface EndListHandle {
  scroller?: HTMLElement | null
  scrollToEnd?: () => void
}

interface EndListProps {
  handle: EndListHandle
  /** What a screen reader calls it. */
  label: string
  /** The user has scrolled to the top, or pulls down there. Called once a gesture. */
  onTop?: () => void
  /** For what holds the rows. */
  class?: string
  children: ComponentChildren
}

/**
 * The rows of a chat with an AI, all of them drawn. It opens at its end and stays there while rows come or grow; if the
 * user has scrolled up, the rows in view stay. Rows that are added above move nothing.
 */
export function EndList({ handle, label, onTop, class: className = '', children }: EndListProps) {
  const scroller = useRef<HTMLDivElement>(null)
  const gesture = useRef({ startY: 0, hasAsked: false }).current
  /** On its way to the end, until a finger or the wheel takes it away. */
  const isReturning = useRef(false)
  useLayoutEffect(() => {
    handle.scroller = scroller.current
    handle.scrollToEnd = () => {
      const { scrollTop, dataset } = scroller.current!
      const start = performance.now()
      isReturning.current = scrollTop < 0
      dataset.isRead = 'false'
      // The browser's own smooth scrolling would miss the end by as much as the rows grow meanwhile.
      const step = () => {
        if (!isReturning.current || !scroller.current) return
        const left = Math.max(0, 1 - (performance.now() - start) / scrollMilliseconds)
        isReturning.current = left > 0
        scroller.current.scrollTop = scrollTop * left
        requestAnimationFrame(step)
      }
      step()
    }
    return () => void (handle.scroller = handle.scrollToEnd = undefined)
  }, [handle])

  const check = whilePresent((list: HTMLElement) => {
    // Offsets count from the end, downwards.
    const { scrollTop, scrollHeight, clientHeight, dataset } = list
    dataset.isRead = `${!isReturning.current && scrollTop <= -edgeSlack}`
    const isAtTop = scrollHeight - clientHeight + scrollTop < edgeSlack
    if (isAtTop && !gesture.hasAsked) onTop?.()
    gesture.hasAsked = isAtTop
  })
  // A list that fits, or stands at its top, fires no scroll event: so a drag and a mouse wheel count, too.
  return (
    <div
      ref={scroller}
      class={`${scrollerStyles.scroller} ${styles.scroller}`}
      onScroll={check}
      onWheel={event => {
        gesture.hasAsked = isReturning.current = false
        if (event.deltaY < 0) check(event)
      }}
      onTouchStart={({ touches }) => {
        isReturning.current = false
        Object.assign(gesture, { startY: touches[0]!.clientY, hasAsked: false })
      }}
      onTouchMove={event => event.touches[0]!.clientY > gesture.startY + tremble && check(event)}
    >
      <div class={`${scrollerStyles.content} ${styles.content} ${className}`} role="log" aria-label={label}>
        {children}
      </div>
    </div>
  )
}
