import type { ComponentChildren } from 'preact'
import { useEffect, useMemo } from 'preact/hooks'
import { useLongPress } from '../gestures/use_long_press'
import { Slide } from './slide'
import styles from './swipe_row.module.css'

export interface SwipeAction {
  text: string
  /** Its fill, as in CSS; without one it is red. */
  color?: string
  onTap: () => void
}

interface SwipeRowProps {
  /** Whose actions these are, for a screen reader: the row's title. */
  label: string
  actions: SwipeAction[]
  /** Of all actions together, in units. */
  paneWidth: number
  /** The row turns into a grey card as it slides, and its actions fade in. */
  fades?: boolean
  children: ComponentChildren
}

/**
 * A row with actions behind its end. A swipe shows them; so does holding the row, or moving the focus to one of them.
 * What lies in the row can follow `--slide`, which runs from 0 to 1.
 */
export function SwipeRow({ label, actions, paneWidth, fades, children }: SwipeRowProps) {
  const slide = useMemo(() => new Slide(paneWidth), [paneWidth])
  useEffect(() => slide.close, [slide])
  const held = useLongPress(slide.open)
  return (
    <div
      ref={slide.attach}
      class={styles.row}
      style={{ '--pane': `${paneWidth}px` }}
      role="group"
      aria-label={label}
      data-fades={fades}
    >
      <div
        class={styles.moved}
        onPointerDown={slide.press}
        onPointerMove={slide.move}
        onTouchMove={slide.keepTouch}
        onPointerUp={slide.release}
        onPointerCancel={slide.release}
        onClickCapture={slide.click}
      >
        <div class={styles.content} {...held}>
          {children}
        </div>
        <div class={styles.pane} onFocusIn={slide.open}>
          {actions.map(({ text, color, onTap }) => (
            <button
              key={text}
              class={styles.action}
              style={{ backgroundColor: color }}
              data-action
              onClick={event => {
                // Or the row would open again when the focus returns from a dialog.
                event.currentTarget.blur()
                slide.close()
                onTap()
              }}
            >
              {text}
            </button>
          ))}
        </div>
      </div>
    </div>
  )
}
