import { restingIndex, tolerance } from '../../../widget/lists/resting_index'

/**
 * Keeps a carousel and a strip of the same items in step. The one that the user touched last leads. Whenever either
 * comes to rest while the leader stands still, both go to the leader's item, so no order of swipes leaves them apart.
 */
export class CoupledScrollers {
  #leader: Element
  readonly #moving = new Set<Element>()
  #stripOffset = 0
  #isForward = true

  /** `onChange` hears which item the carousel shows. */
  constructor(
    private readonly carousel: Element,
    private readonly strip: Element,
    private readonly onChange: (index: number) => void,
  ) {
    this.#leader = carousel
    for (const scroller of [carousel, strip]) {
      for (const type of ['pointerdown', 'wheel'])
        scroller.addEventListener(type, () => (this.#leader = scroller), { passive: true })
      scroller.addEventListener('scroll', () => this.#didScroll(scroller))
      scroller.addEventListener('scrollend', () => this.#didRest(scroller))
    }
  }

  /** The carousel jumps, so that the item counts as chosen at once. */
  show(index: number, stripBehavior: ScrollBehavior) {
    this.#leader = this.carousel
    moveTo(this.carousel, index, 'instant')
    moveTo(this.strip, index, stripBehavior)
    this.onChange(index)
  }

  get #page() {
    return Math.round(this.carousel.scrollLeft / stepOf(this.carousel))
  }

  #didScroll(scroller: Element) {
    this.#moving.add(scroller)
    if (scroller === this.carousel) return this.onChange(this.#page)
    const offset = scroller.scrollLeft
    if (offset !== this.#stripOffset) this.#isForward = offset > this.#stripOffset
    this.#stripOffset = offset
  }

  #didRest(scroller: Element) {
    const { carousel, strip } = this
    this.#moving.delete(scroller)
    if (this.#moving.has(this.#leader)) return
    const index =
      this.#leader === carousel ? this.#page : restingIndex(strip.scrollLeft, stepOf(strip), this.#isForward)
    for (const each of [carousel, strip]) moveTo(each, index, 'smooth')
  }
}

/** From one item to the next. The first and the last can both reach the middle. */
const stepOf = ({ scrollWidth, clientWidth, childElementCount }: Element) =>
  (scrollWidth - clientWidth) / (childElementCount - 1)

function moveTo(scroller: Element, index: number, behavior: ScrollBehavior) {
  const left = index * stepOf(scroller)
  if (Math.abs(scroller.scrollLeft - left) > tolerance) scroller.scrollTo({ left, behavior })
}
