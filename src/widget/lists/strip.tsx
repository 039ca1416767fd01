import type { ComponentChildren, TargetedEvent } from 'preact'
import { useRef } from 'preact/hooks'
import { edgeSlack } from '../screen'
import styles from './strip.module.css'

interface StripProps {
  /** What a screen reader calls it. */
  label: string
  /** The user has scrolled it to its end, where it has come to rest. */
  onEnd: () => void
  /** A tap between its items. */
  onTapBeside?: () => void
  children: ComponentChildren
}

/** The first few of a list, side by side and 10 apart. `--inset` is the room before the first and after the last. */
export function Strip({ label, onEnd, onTapBeside, children }: StripProps) {
  // The browser scrolls, too: to a focused item, or when items go.
  const isByUser = useRef(false)
  const noteUser = () => void (isByUser.current = true)
  const rest = ({ currentTarget: { scrollLeft, scrollWidth, clientWidth } }: TargetedEvent<HTMLElement>) => {
    const isAtEnd = scrollLeft > 0 && scrollWidth - clientWidth - scrollLeft < edgeSlack
    if (isByUser.current && isAtEnd) onEnd()
    isByUser.current = false
  }
  return (
    <div
      class={styles.strip}
      role="group"
      aria-label={label}
      onTouchMove={noteUser}
      onWheel={noteUser}
      onFocusIn={() => (isByUser.current = false)}
      onScrollEnd={rest}
      onClick={event => event.target === event.currentTarget && onTapBeside?.()}
    >
      {children}
    </div>
  )
}
