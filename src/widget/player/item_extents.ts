import { type Extent, type Place, progressAt } from './play_items'
import type { Player } from './player'

/** In units, below the top of `column`. */
export function topOf(element: HTMLElement, column: HTMLElement): number {
  const fromPage = (from: Element | null): number =>
    from instanceof HTMLElement ? from.offsetTop + fromPage(from.offsetParent) : 0
  return fromPage(element) - fromPage(column)
}

/** Where a player's items lie. Each is measured when it's first asked for: a topic has hundreds. */
export class ItemExtents {
  readonly #known = new Map<number, Extent | undefined>()

  constructor(
    private readonly player: Pick<Player, 'index' | 'items'>,
    private readonly column: HTMLElement,
  ) {}

  of(index: number): Extent | undefined {
    if (!this.#known.has(index)) this.#known.set(index, this.#measure(index))
    return this.#known.get(index)
  }

  /** Looks from the current item outwards. A gap belongs to the item after it. */
  placeAt(offset: number): Place {
    const endOf = (at: number) => {
      const extent = this.of(at)
      return extent && extent.start + extent.length
    }
    let { index } = this.player
    while (index > 0 && offset <= (endOf(index - 1) ?? Infinity)) index--
    while (index + 1 < this.player.items.length && offset > (endOf(index) ?? -Infinity)) index++
    const extent = this.of(index)
    return { index, progress: extent ? progressAt(extent, offset) : 1 }
  }

  forget() {
    this.#known.clear()
  }

  /** An item lies where the outermost element with its `data-play-key` does. */
  #measure(index: number): Extent | undefined {
    const key = CSS.escape(this.player.items[index]!.key)
    const element = this.column.querySelector<HTMLElement>(`[data-play-key="${key}"]`)
    return element ? { start: topOf(element, this.column), length: element.offsetHeight } : undefined
  }
}
