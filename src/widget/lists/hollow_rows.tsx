import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { Cancel } from '../../eventbus/event_bus'
import { toUnits } from '../screen'
import { scrollerOf } from './use_part_in_view'

/** So far above and below the view a row is laid out. */
const margin = '150% 0px'

/** Hears whether a row is near the view, once that is known and whenever it changes. */
type Hearer = (isNear: boolean) => void

/**
 * Every frame costs the more, the more is laid out, and so does whatever changes the whole page: a keyboard, or a screen
 * that covers it. So the rows of a list that keeps what it has drawn are laid out only near the view. Further away a
 * row has the height that it had there, and its contents rest: they aren't styled, but live on, as does a voice that is
 * playing there.
 */
export class HollowRows {
  #observer: IntersectionObserver | undefined
  readonly #rows = new Map<HTMLElement, Hearer | undefined>()

  /** Can be given to a row as its `ref`. */
  readonly watch = (element: HTMLElement | null, hear?: Hearer): Cancel => {
    // A `ref` that gives back its end is never called with nothing.
    const row = element!
    const observer = (this.#observer ??= this.#observe(scrollerOf(row)))
    this.#rows.set(row, hear)
    observer.observe(row)
    return () => {
      observer.unobserve(row)
      this.#rows.delete(row)
      fill(row)
    }
  }

  #observe(root: Element): IntersectionObserver {
    let top = 0
    // The observer tells only after a frame, which would show nothing where the list has leapt to.
    root.addEventListener('scroll', () => {
      const leap = Math.abs(root.scrollTop - top)
      top = root.scrollTop
      if (leap > root.clientHeight) this.#fillView(root)
    })
    return new IntersectionObserver(entries => entries.forEach(entry => this.#follow(entry)), {
      root,
      rootMargin: margin,
    })
  }

  #fillView(root: Element) {
    const view = root.getBoundingClientRect()
    const isSeen = (row: HTMLElement) => {
      const { top, bottom } = row.getBoundingClientRect()
      return bottom > view.top && top < view.bottom
    }
    for (const row of [...this.#rows.keys()].filter(isSeen)) this.#near(row)
  }

  #follow({ target, isIntersecting, boundingClientRect }: IntersectionObserverEntry) {
    const row = target as HTMLElement
    if (isIntersecting) return this.#near(row)
    // What has the focus stays until that has gone, or keys would no longer scroll the list.
    if (row.contains(document.activeElement))
      return row.addEventListener('focusout', () => this.#lookAgain(row), { once: true })
    row.style.height = `${toUnits(boundingClientRect.height)}px`
    row.dataset.isHollow = 'true'
    this.#rows.get(row)?.(false)
  }

  #near(row: HTMLElement) {
    fill(row)
    this.#rows.get(row)?.(true)
  }

  #lookAgain(row: HTMLElement) {
    if (!this.#rows.has(row)) return
    this.#observer!.unobserve(row)
    this.#observer!.observe(row)
  }
}

function fill(row: HTMLElement) {
  row.style.height = ''
  delete row.dataset.isHollow
}

interface HollowRowProps {
  rows: HollowRows
  class?: string
  /** Of the item that is played here. */
  playKey?: string
  children: ComponentChildren
}

/** One whose contents are drawn anew when it comes near the view again: thousands of them would fill the memory. */
export function HollowRow({ rows, playKey, children, ...box }: HollowRowProps) {
  const row = useRef<HTMLDivElement>(null)
  const [isNear, setNear] = useState(true)
  useLayoutEffect(() => rows.watch(row.current, setNear), [rows])
  return (
    <div ref={row} {...box} data-play-key={playKey}>
      {isNear && children}
    </div>
  )
}
