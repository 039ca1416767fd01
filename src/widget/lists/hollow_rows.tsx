import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { toUnits } from '../screen'

/** Hears a row's height, in units, when it has gone far from the view, and nothing when it comes near again. */
type Hearer = (height: number | undefined) => void

/**
 * Every frame costs the more, the more is in the layout. So the rows of a long topic or chat are drawn once, and those
 * far from the view then keep only their height, which is all that seeking and scrolling need.
 */
export class HollowRows {
  #observer: IntersectionObserver | undefined
  readonly #hearers = new Map<Element, Hearer>()

  constructor(private readonly list: { scroller?: HTMLElement | null }) {}

  watch(row: Element, hear: Hearer) {
    const observer = (this.#observer ??= new IntersectionObserver(
      entries => {
        for (const { target, isIntersecting, boundingClientRect } of entries)
          this.#hearers.get(target)?.(isIntersecting ? undefined : toUnits(boundingClientRect.height))
      },
      { root: this.list.scroller ?? null, rootMargin: '150% 0px' },
    ))
    this.#hearers.set(row, hear)
    observer.observe(row)
    return () => {
      observer.unobserve(row)
      this.#hearers.delete(row)
    }
  }
}

interface HollowRowProps {
  rows: HollowRows
  class?: string
  /** Of the item that is played here. */
  playKey?: string
  children: ComponentChildren
}

export function HollowRow({ rows, playKey, children, ...box }: HollowRowProps) {
  const row = useRef<HTMLDivElement>(null)
  const [height, setHeight] = useState<number>()
  useEffect(() => rows.watch(row.current!, setHeight), [rows])
  return (
    <div ref={row} {...box} data-play-key={playKey} style={height ? { height: `${height}px` } : undefined}>
      {!height && children}
    </div>
  )
}
