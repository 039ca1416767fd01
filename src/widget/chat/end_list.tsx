import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import scrollerStyles from './chat_scroller.module.css'
import styles from './end_list.module.css'

/** No finger rests quite still. In pixels. */
const tremble = 4

/** A screen's state keeps one, and its `EndList` fills it in. */
export interface EndListHandle {
  scrollToEnd?: (animate: boolean) => void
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
 * The rows of a chat with an AI, all of them drawn. It opens at its end and stays there while rows come or grow; rows
 * that are added above move nothing.
 */
export function EndList({ handle, label, onTop, class: className = '', children }: EndListProps) {
  const scroller = useRef<HTMLDivElement>(null)
  const gesture = useRef({ startY: 0, hasAsked: false }).current
  /** Noted as it scrolls: asking the browser would lay the screen out once more for each piece of an answer. */
  const isAtEnd = useRef(true)
  useLayoutEffect(() => {
    handle.scrollToEnd = animate => {
      if (!isAtEnd.current) scroller.current?.scrollTo({ top: 0, behavior: animate ? 'smooth' : 'instant' })
    }
    return () => void (handle.scrollToEnd = undefined)
  }, [handle])

  const check = () => {
    const { scrollTop, scrollHeight, clientHeight } = scroller.current!
    isAtEnd.current = scrollTop >= 0
    // Offsets count from the end, downwards, and are fractions under the root's zoom.
    const isAtTop = scrollHeight - clientHeight + scrollTop <= 1
    if (isAtTop && !gesture.hasAsked) onTop?.()
    gesture.hasAsked = isAtTop
  }
  // A list that fits, or stands at its top, fires no scroll event: so a drag and a mouse wheel count, too.
  return (
    <div
      ref={scroller}
      class={`${scrollerStyles.scroller} ${styles.scroller}`}
      onScroll={check}
      onWheel={({ deltaY }) => {
        gesture.hasAsked = false
        if (deltaY < 0) check()
      }}
      onTouchStart={({ touches }) => Object.assign(gesture, { startY: touches[0]!.clientY, hasAsked: false })}
      onTouchMove={({ touches }) => touches[0]!.clientY > gesture.startY + tremble && check()}
    >
      <div class={`${scrollerStyles.content} ${styles.content} ${className}`} role="log" aria-label={label}>
        {children}
      </div>
    </div>
  )
}
