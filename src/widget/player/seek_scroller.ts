/** In milliseconds, from one item to the next. */
const glideTime = 200
/** In milliseconds: a drag whose end the browser doesn't tell is over after so long without a scroll. */
const quietTime = 500

interface DragHearer {
  /** In units. */
  drag(offset: number): void
  drop(): void
}

/**
 * A scroller that both the user and the player move. Its own scrolls fire the same events as the user's, so a drag
 * is only a scroll that follows a touch, a wheel or a key.
 */
export class SeekScroller {
  #isTouched = false
  /** The user may be about to scroll. */
  #isArmed = false
  #isDragged = false
  /** Where it stands, as long as the user hasn't moved it. */
  #rest = 0
  /** Where it goes once the user has let go without a drag. */
  #postponed: number | undefined
  #frame = 0
  #quiet: ReturnType<typeof setTimeout> | undefined
  readonly #life = new AbortController()

  constructor(
    private readonly element: HTMLElement,
    private readonly axis: 'scrollTop' | 'scrollLeft',
    private readonly hearer: DragHearer,
  ) {
    const on = (target: EventTarget, type: string, hear: (event: Event) => void, once = false) =>
      target.addEventListener(type, hear, { passive: true, once, signal: this.#life.signal })
    const lift = (event: Event) => {
      this.#isTouched = (event as TouchEvent).touches.length > 0
      this.#awaitQuiet()
    }
    on(element, 'touchstart', ({ target }) => {
      this.#isTouched = true
      this.#arm()
      // On the target: it may have left the document by then, and its events no longer rise.
      for (const type of ['touchend', 'touchcancel']) on(target!, type, lift, true)
    })
    for (const type of ['wheel', 'keydown']) on(element, type, () => this.#arm())
    on(element, 'scroll', () => this.#didScroll())
    on(element, 'scrollend', () => this.#isDragged && !this.#isTouched && this.#release())
  }

  /** Glides there, unless the user has hold of it. */
  scrollTo(offset: number, milliseconds = glideTime) {
    if (this.#isArmed) return void (this.#postponed = offset)
    cancelAnimationFrame(this.#frame)
    const [from, start] = [this.element[this.axis], performance.now()]
    const step = () => {
      const part = milliseconds ? Math.min(1, (performance.now() - start) / milliseconds) : 1
      this.element[this.axis] = from + (offset - from) * part
      if (part < 1) this.#frame = requestAnimationFrame(step)
    }
    step()
  }

  dispose() {
    this.#life.abort()
    cancelAnimationFrame(this.#frame)
    clearTimeout(this.#quiet)
    if (this.#isDragged) this.hearer.drop()
  }

  #arm() {
    cancelAnimationFrame(this.#frame)
    if (!this.#isArmed) this.#rest = this.element[this.axis]
    this.#isArmed = true
    this.#awaitQuiet()
  }

  #didScroll() {
    const offset = this.element[this.axis]
    // Under the zoom, a position reads back up to a unit off.
    if (!this.#isArmed || (!this.#isDragged && Math.abs(offset - this.#rest) <= 1)) return
    this.#isDragged = true
    this.#awaitQuiet()
    this.hearer.drag(offset)
  }

  #awaitQuiet() {
    clearTimeout(this.#quiet)
    if (!this.#isTouched) this.#quiet = setTimeout(() => this.#release(), quietTime)
  }

  #release() {
    clearTimeout(this.#quiet)
    const [wasDragged, postponed] = [this.#isDragged, this.#postponed]
    this.#isArmed = this.#isDragged = false
    this.#postponed = undefined
    if (wasDragged) this.hearer.drop()
    else if (postponed !== undefined) this.scrollTo(postponed)
  }
}
