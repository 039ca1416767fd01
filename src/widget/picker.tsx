import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import styles from './picker.module.css'
import { whilePresent } from './gestures/while_present'

const itemHeight = 60
/** So many items on each side of the middle one turn: all that can be seen, and one more. Each makes the wheel open later. */
const turningReach = 4

interface PickerProps {
  items: ComponentChildren[]
  /** The item in the middle at first, and whenever this changes. */
  index: number
  onChange: (index: number) => void
  /** What is chosen here, for a screen reader. */
  label: string
}

/** A wheel of values: the one in the middle is chosen. */
export function Picker({ items, index, onChange, label }: PickerProps) {
  const wheel = useRef<HTMLDivElement>(null)
  const chosen = useRef(index)
  useLayoutEffect(() => {
    chosen.current = index
    const { current } = wheel
    if (current && Math.round(current.scrollTop / itemHeight) !== index)
      current.scrollTop = index * itemHeight
  }, [index, items.length])

  const follow = whilePresent(({ scrollTop }) => {
    const middle = Math.round(scrollTop / itemHeight)
    if (middle === chosen.current || middle < 0 || middle >= items.length) return
    chosen.current = middle
    onChange(middle)
  })
  return (
    <div ref={wheel} class={styles.wheel} role="listbox" aria-label={label} tabIndex={0} onScroll={follow}>
      {items.map((item, place) => (
        <div
          key={place}
          class={styles.item}
          role="option"
          aria-selected={place === index}
          data-turns={Math.abs(place - index) <= turningReach}
          onClick={() => wheel.current!.scrollTo({ top: place * itemHeight, behavior: 'smooth' })}
        >
          {item}
        </div>
      ))}
    </div>
  )
}
