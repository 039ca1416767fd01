import { Component, type ComponentChildren, createRef } from 'preact'
import scrollerStyles from '../../../widget/chat/end_scroller.module.css'
import { edgeSlack, toUnits } from '../../../widget/screen'
import { Spinner } from '../../../widget/waiting/spinner'
import { whilePresent } from '../../../widget/gestures/while_present'
import styles from './chat_scroller.module.css'
import { followSlice, growth, lastScreenful, screenfulFrom, type Slice, within } from './row_slice'

const scrollMilliseconds = 300
/** Rows are drawn so many heights of the list beyond its edges, and dropped again beyond the second number. */
const drawnScreens = 1.5
const keptScreens = 4
/** Without `heightOf`: so low that the first rows surely fill the screen. */
const guessedHeight = 50

/** What a screen's state may ask of its list. A row is found by its key; what is asked waits for rows just added. */
export interface ListControl<Row> {
  /** Also while it is scrolling there. */
  readonly isAtEnd: boolean
  scrollToEnd(): Promise<void>
  jumpToEnd(): Promise<void>
  /** Brings the row's upper edge to the middle, as far as the list allows. */
  scrollTo(row: Row): Promise<void>
  /** Puts the row at the top at once, as far as the list allows. */
  jumpTo(row: Row): Promise<void>
  /** The first row of which anything is in view. */
  topRow(): Promise<Row | undefined>
  /** Whether the user has scrolled up as far as the row's upper edge. */
  hasReached(row: Row): boolean
}

interface ChatScrollerProps<Row> {
  /** The oldest first. A new array whenever its members change. */
  rows: readonly Row[]
  keyOf: (row: Row) => unknown
  drawRow: (row: Row) => ComponentChildren
  /** Only asked for how many rows make the first screenful. */
  heightOf?: (row: Row) => number
  /** The row that the screen is going to jump to at once: drawing the last rows first would be wasted. */
  opensAt?: (row: Row) => boolean
  /** A drawn row that must live on out of sight, such as a voice that is playing, also without being among `rows`. */
  isKept?: (row: Row) => boolean
  /** Above the first row and below the last. */
  header?: ComponentChildren
  footer?: ComponentChildren
  class?: string
  label: string
  /** Is given the list when it is first drawn, and `null` when it has gone. */
  attach?: (list: ListControl<Row> | null) => void
  /** The first or the last row is near, also in a list too short to scroll. Called again and again while it is. */
  onNearTop?: () => void
  onNearEnd?: () => void
  /** The view has moved, whoever moved it. */
  onScroll?: () => void
  /** The user drags or turns the wheel, also where the list can't follow. */
  onUserScroll?: () => void
}

/**
 * A list of messages that opens at its end and draws only the rows near the view. Whatever is added or removed, what
 * is in view stays where it is; whoever wants to see new rows says so, through `attach`.
 */
export class ChatScroller<Row extends object>
  extends Component<ChatScrollerProps<Row>>
  implements ListControl<Row>
{
  readonly #scroller = createRef<HTMLDivElement>()
  readonly #list = createRef<HTMLDivElement>()
  /** The rows that the slice counts in. */
  #rows: readonly Row[] = []
  #slice: Slice = { start: 0, end: 0 }
  /** One for each element of the list. */
  #drawn: Row[] = []
  #isEndDrawn = true
  /** A row in view and where it stood, noted before a change. */
  #anchor: { element: Element; top: number } | undefined
  /** The scrolling that is under way; without a row, to the end. */
  #move: { row?: Row } | undefined
  /** A move has ended, and its last scroll event is still to come, before the frame that shows where it led. */
  #hasJustMoved = false
  #isFillDue = false

  get isAtEnd(): boolean {
    if (this.#move) return !this.#move.row
    return this.#isEndDrawn && (this.#scroller.current?.scrollTop ?? 0) > -edgeSlack
  }

  scrollToEnd = () => this.#go(undefined, 0, scrollMilliseconds)
  jumpToEnd = () => this.#go(undefined, 0, 0)
  scrollTo = (row: Row) => this.#go(row, 0.5, scrollMilliseconds)
  jumpTo = (row: Row) => this.#go(row, 0, 0)

  async topRow(): Promise<Row | undefined> {
    await this.#draw()
    return this.#scroller.current ? this.#drawn[this.#firstBelow(0)] : undefined
  }

  hasReached(row: Row): boolean {
    // By what is drawn: the slice may be a step ahead of it.
    const [element, first] = [this.#elementOf(row), this.#drawn[0]]
    if (element) return this.#topOf(element) > -edgeSlack
    return first !== undefined && this.#indexOf(row) > this.#indexOf(first)
  }

  override componentDidMount() {
    this.props.attach?.(this)
    this.#fillSoon()
  }

  override componentWillUpdate({ rows, keyOf }: ChatScrollerProps<Row>) {
    const [last, nextLast] = [this.#rows, rows].map(list => list.length && keyOf(list.at(-1)!))
    // At its end the browser holds the list by its lower edge, which suits a last row that grows.
    const isHeldByEnd = last === nextLast && this.#isEndDrawn && this.isAtEnd
    const element = isHeldByEnd ? undefined : this.#elements[this.#firstBelow(0)]
    this.#anchor = element && { element, top: this.#topOf(element) }
  }

  override componentDidUpdate() {
    const { element, top = 0 } = this.#anchor ?? {}
    const shift = element?.isConnected ? this.#topOf(element) - top : 0
    // The browser's own anchoring has mostly done this already, but never at the end.
    if (Math.abs(shift) >= 1) this.#scroller.current!.scrollTop += shift
    this.#fillSoon()
  }

  override componentWillUnmount() {
    this.props.attach?.(null)
    this.#move = undefined
  }

  override render() {
    const { rows, keyOf, drawRow, isKept, header, footer, label } = this.props
    if (rows !== this.#rows)
      this.#slice = followSlice(this.#slice, this.#rows, rows, keyOf) ?? this.#firstSlice()
    this.#rows = rows
    const { start, end } = this.#slice
    const shown = rows.slice(start, end)
    const shownKeys = new Set(shown.map(keyOf))
    const kept = this.#drawn.filter(row => !shownKeys.has(keyOf(row)) && isKept?.(row))
    this.#drawn = [...shown, ...kept]
    this.#isEndDrawn = end === rows.length
    return (
      <div
        ref={this.#scroller}
        class={`${scrollerStyles.scroller} ${this.props.class ?? ''}`}
        onScroll={this.#onScroll}
        onWheel={this.#onUserScroll}
        onTouchMove={this.#onUserScroll}
        onKeyDown={this.#onUserScroll}
      >
        <div class={scrollerStyles.content}>
          {header}
          <div ref={this.#list} role="list" aria-label={label}>
            {this.#drawn.map((row, index) => (
              <div key={keyOf(row)} role="listitem" class={styles.row} hidden={index >= shown.length}>
                {drawRow(row)}
              </div>
            ))}
          </div>
          {footer}
        </div>
      </div>
    )
  }

  readonly #onScroll = whilePresent(() => {
    // A fling leaves no pause between its frames to wait for.
    if (!this.#move && !this.#hasJustMoved) this.#fill()
    this.props.onScroll?.()
  })

  readonly #onUserScroll = () => {
    this.#move = undefined
    this.props.onUserScroll?.()
  }

  /** Those of the slice, without the kept ones. */
  get #elements(): Element[] {
    return [...(this.#list.current?.children ?? [])].filter(element => !element.hasAttribute('hidden'))
  }

  #indexOf(row: Row, rows = this.#rows): number {
    const { keyOf } = this.props
    return rows.findLastIndex(other => keyOf(other) === keyOf(row))
  }

  #elementOf = (row: Row): Element | undefined => this.#elements[this.#indexOf(row, this.#drawn)]

  /** How far below the list's upper edge, in units. */
  #topOf(element: Element, edge: 'top' | 'bottom' = 'top'): number {
    return toUnits(
      element.getBoundingClientRect()[edge] - this.#scroller.current!.getBoundingClientRect().top,
    )
  }

  /** The index of the first element that reaches below a line; their number when none does. */
  #firstBelow(line: number): number {
    const elements = this.#elements
    let [low, high] = [0, elements.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.#topOf(elements[middle]!, 'bottom') > line) high = middle
      else low = middle + 1
    }
    return low
  }

  #firstSlice(): Slice {
    const { rows, opensAt, heightOf = () => guessedHeight } = this.props
    const start = opensAt ? rows.findIndex(opensAt) : -1
    return start < 0 ? this.#endSlice() : screenfulFrom(start, rows, toUnits(innerHeight), heightOf)
  }

  #endSlice(): Slice {
    const { rows, heightOf = () => guessedHeight } = this.props
    return lastScreenful(rows, toUnits(innerHeight), heightOf)
  }

  /** Done when the present rows are drawn, which is before the next frame. */
  #draw(slice?: Slice): Promise<void> {
    if (!this.#scroller.current) return Promise.resolve()
    if (slice) this.#slice = within(slice, this.#rows.length)
    return new Promise(resolve => this.forceUpdate(resolve))
  }

  /** Only after the next frame, so that what is in view is shown first. Further drawings don't put it off. */
  #fillSoon() {
    if (this.#isFillDue) return
    this.#isFillDue = true
    requestAnimationFrame(() => {
      this.#isFillDue = this.#hasJustMoved = false
      setTimeout(() => this.#scroller.current && !this.#move?.row && !this.#hasJustMoved && this.#fill())
    })
  }

  /** One step towards a slice that reaches well beyond both edges, and not much further. */
  #fill() {
    const { scrollTop, scrollHeight, clientHeight } = this.#scroller.current!
    if (!clientHeight) return
    const [above, below] = [scrollHeight - clientHeight + scrollTop, -scrollTop]
    const { start, end } = this.#slice
    const isNearTop = above < drawnScreens * clientHeight
    const isNearEnd = below < drawnScreens * clientHeight
    if (isNearTop && start === 0) this.props.onNearTop?.()
    if (isNearEnd && end === this.#rows.length) this.props.onNearEnd?.()
    const kept = keptScreens * clientHeight
    const next = within(
      {
        start: isNearTop ? start - growth : start + this.#firstBelow(-kept),
        end:
          isNearEnd || this.#move
            ? end + growth
            : Math.min(end, start + this.#firstBelow(clientHeight + kept) + 1),
      },
      this.#rows.length,
    )
    const hasGrown = next.start < start || next.end > end
    if (hasGrown || end - start - (next.end - next.start) >= growth) void this.#draw(next)
  }

  /** Scrolls until the row's upper edge is at that share of the list's height; without a row, to the end. */
  async #go(row: Row | undefined, share: number, milliseconds: number) {
    const move = { row }
    this.#move = move
    await this.#draw()
    const scroller = this.#scroller.current
    if (!scroller || this.#move !== move) return
    const distance = () => {
      if (!row) return -scroller.scrollTop
      const element = this.#elementOf(row)
      const wanted = element ? this.#topOf(element) - share * scroller.clientHeight : 0
      const highest = scroller.clientHeight - scroller.scrollHeight
      return Math.max(highest, Math.min(0, scroller.scrollTop + wanted)) - scroller.scrollTop
    }
    const direction = await this.#drawAround(row, share)
    // After a leap the last stretch is scrolled, which tells the eye where it went.
    if (direction) scroller.scrollTop += distance() - (milliseconds && direction * scroller.clientHeight)

    let now = performance.now()
    const endTime = now + milliseconds
    while (now < endTime && this.#move === move) {
      await new Promise(requestAnimationFrame)
      const left = endTime - now
      const passed = performance.now() - now
      now += passed
      if (this.#move === move) scroller.scrollTop += distance() * Math.min(1, passed / left)
    }
    if (this.#move !== move) return
    scroller.scrollTop += distance()
    this.#move = undefined
    this.#hasJustMoved = true
    this.#fillSoon()
    this.props.onScroll?.()
  }

  /** Draws a row, or the end, with a screenful on each side. Gives -1 or 1 when that lies far above or below. */
  async #drawAround(row: Row | undefined, share: number): Promise<number> {
    const index = row ? this.#indexOf(row) : this.#rows.length - 1
    if (index < 0) return 0
    const { start, end } = this.#slice
    const direction = index < start ? -1 : index >= end ? 1 : 0
    if (direction) await this.#draw(row ? { start: index - growth, end: index + growth } : this.#endSlice())
    for (let wider = row && this.#widerAround(row, share); wider; wider = this.#widerAround(row!, share))
      await this.#draw(wider)
    return direction
  }

  /** The slice with more rows where less than a screenful lies beside the row; nothing when it needs or has none. */
  #widerAround(row: Row, share: number): Slice | undefined {
    const element = this.#elementOf(row)
    if (!element) return undefined
    const { scrollTop, scrollHeight, clientHeight } = this.#scroller.current!
    const below = clientHeight - scrollTop - this.#topOf(element)
    const { start, end } = this.#slice
    // Above a row that goes to the top, rows are seen only if those below it don't fill the list.
    const needsAbove =
      start > 0 && (share ? scrollHeight - below : this.#list.current!.offsetHeight) < clientHeight
    const needsBelow = end < this.#rows.length && below < clientHeight
    if (!needsAbove && !needsBelow) return undefined
    return { start: needsAbove ? start - growth : start, end: needsBelow ? end + growth : end }
  }
}

/** The room above the first row, in which something turns while older rows are being loaded. */
export const ChatRefresh = ({ isLoading }: { isLoading: boolean }) => (
  <div class={styles.refresh}>
    {isLoading && <Spinner size={15} color="var(--text-hint)" track="transparent" />}
  </div>
)
