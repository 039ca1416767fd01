// The lists that slide up over a player, from which the user picks where it goes on.
import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { AudioIconPainter } from '../audio/audio_icon_painter'
import { Glyph } from '../icons/glyph'
import { leftBelow } from '../lists/use_near_end'
import { TimeLabel } from '../text/time_label'
import { whilePresent } from '../gestures/while_present'
import styles from './play_list_card.module.css'

/** In units: more rows are asked for so near to either end. */
const nearEdge = 50

/** Lays its children on the foot of the screen. */
export const PlayListSheet = (props: { onClose: () => void; children: ComponentChildren }) => (
  <div class={styles.sheet}>
    <button class={styles.above} aria-label="关闭播放列表" onClick={props.onClose} />
    {props.children}
  </div>
)

interface PlayListCardProps {
  title: string
  /** What the rows come from, under the title. */
  source: ComponentChildren
  onNearTop: () => void
  onNearEnd: () => void
  /** `PlayListRow`s, and other list items. */
  children: ComponentChildren
}

/** Fills its box. It opens at the current row, and rows that come in above that move nothing. */
export function PlayListCard({ title, source, onNearTop, onNearEnd, children }: PlayListCardProps) {
  const list = useRef<HTMLOListElement>(null)
  const currentTop = useRef<number | undefined>(undefined)
  useLayoutEffect(() => {
    const scroller = list.current!
    const top = scroller.querySelector<HTMLElement>('[aria-current=true]')?.offsetTop
    if (top === undefined || top === currentTop.current) return
    if (currentTop.current !== undefined) scroller.scrollTop += top - currentTop.current
    else if (2 * top > scroller.clientHeight) scroller.scrollTop = top
    currentTop.current = top
  })
  // A list that stands at an end fires no scroll event, so the finger and the wheel count, too.
  const checkEdges = whilePresent((element: HTMLElement) => {
    if (element.scrollTop < nearEdge) onNearTop()
    if (leftBelow(element) < nearEdge) onNearEnd()
  })
  return (
    <section class={styles.card} aria-label={title}>
      <header>
        <h2>
          <Glyph name="playList" size={30} />
          {title}
        </h2>
        <div class={styles.source}>{source}</div>
      </header>
      <ol ref={list} onScroll={checkEdges} onTouchMove={checkEdges} onWheel={checkEdges}>
        {children}
      </ol>
    </section>
  )
}

interface PlayListRowProps {
  /** Up to 50 units wide. A button in it takes its own taps. */
  picture: ComponentChildren
  createdAt: number
  isCurrent: boolean
  onTap: () => void
  /** The summary. */
  children: ComponentChildren
}

export const PlayListRow = ({ picture, createdAt, isCurrent, onTap, children }: PlayListRowProps) => (
  <li class={styles.row} aria-current={isCurrent}>
    <button class={styles.pick} onClick={onTap}>
      <span class={styles.words}>
        <span class={styles.quote}>
          <Glyph name="quote" size={14} color="#fff" />
        </span>
        {children}
        <time>
          <TimeLabel at={createdAt} />
        </time>
      </span>
      {isCurrent && <AudioIconPainter color="var(--accent)" width={20} />}
    </button>
    <span class={styles.picture}>{picture}</span>
  </li>
)
