import { Component, type ComponentChildren, createRef } from 'preact'
import { eventBus } from '../../eventbus/event_bus'
import { LetterChangeEvent } from '../../eventbus/events'
import type { User } from '../../model/user'
import { VirtualRows } from '../lists/virtual_lists'
import { toUnits } from '../screen'
import { whilePresent } from '../gestures/while_present'
import styles from './letter_list.module.css'
import { type FriendData, FriendDataType, type LetterRows, pageHeights, type RowHeights } from './letter_rows'
import { LetterFloatHeaderView, LetterIndexListView } from './letter_views'
import { hideKeyboard } from '../shell/keyboard'

interface LetterListProps {
  people: LetterRows
  row: (user: User) => ComponentChildren
  heights?: RowHeights
  /** These two scroll with the rows. What is to stay in place stands outside the list. */
  above?: ComponentChildren
  below?: ComponentChildren
  hasFloatingBar?: boolean
  hidesStrip?: boolean
  /** False: the strip marks the letter that was tapped last, wherever the list is scrolled to. */
  isTracked?: boolean
}

const keyOf = (row: FriendData) => (row.type === FriendDataType.Letter ? row.data : `user ${row.data.id}`)

/** People under their letters, with the strip that jumps to one. It fills the rest of a column. */
export class LetterList extends Component<LetterListProps> {
  readonly #scroller = createRef<HTMLDivElement>()
  readonly #rows = createRef<HTMLDivElement>()
  #lastLetter = ''
  #lastScrollTop = 0

  get #heights() {
    return this.props.heights ?? pageHeights
  }

  /** How far the first row lies above the view's upper edge. */
  get #offset() {
    const topOf = (element: Element) => element.getBoundingClientRect().top
    return toUnits(topOf(this.#scroller.current!) - topOf(this.#rows.current!))
  }

  jumpToLetter = (letter: string) => {
    const offset = this.props.people.offsetOf(letter, this.#heights)
    if (offset === undefined) return
    const scroller = this.#scroller.current!
    scroller.scrollTop += offset - this.#offset
    this.#lastScrollTop = scroller.scrollTop
    this.#lastLetter = letter
  }

  #scrolled = whilePresent(({ scrollTop }) => {
    const moved = scrollTop - this.#lastScrollTop
    // A jump's own event comes a frame later, and would take the mark from the tapped letter.
    if (!moved) return
    this.#lastScrollTop += moved
    // The browser itself scrolls upwards, to a field that has just been focused.
    if (moved > 0) hideKeyboard()
    if (this.props.isTracked === false) return
    const letter = this.props.people.letterAt(this.#offset, this.#heights)
    if (letter === this.#lastLetter) return
    this.#lastLetter = letter
    eventBus.fire(new LetterChangeEvent(letter))
  })

  override render() {
    const { people, row, above, below, hasFloatingBar, hidesStrip } = this.props
    const { letterItemHeight, contactItemHeight } = this.#heights
    return (
      <div class={styles.list}>
        <div ref={this.#scroller} class={styles.scroller} onScroll={this.#scrolled}>
          {above}
          <div ref={this.#rows}>
            <VirtualRows
              items={people.rows}
              keyOf={keyOf}
              rowHeight={({ type }) =>
                type === FriendDataType.Letter ? letterItemHeight : contactItemHeight
              }
            >
              {({ type, data }) =>
                type === FriendDataType.Letter ? <h2 class={styles.letter}>{data}</h2> : row(data)
              }
            </VirtualRows>
          </div>
          {below}
        </div>
        {!hidesStrip && <LetterIndexListView letters={people.letters} onTap={this.jumpToLetter} />}
        {hasFloatingBar && <LetterFloatHeaderView />}
      </div>
    )
  }
}
