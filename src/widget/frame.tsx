import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { BackBar } from './back_arrow'
import { Glyph } from './icons/glyph'
import { useNearEnd } from './lists/use_near_end'
import { LoadingView } from './waiting/loading_view'
import styles from './frame.module.css'

interface FrameProps {
  title: string
  /** A tab has no way back. */
  onBack?: () => void
  actions?: ComponentChildren
  /** Behind white cards. */
  isGrey?: boolean
  barColor?: string
  onNearEnd?: () => void
  /** Stands between the bar and what scrolls. */
  header?: ComponentChildren
  /** Lies over the screen, and doesn't scroll. */
  overlay?: ComponentChildren
  children: ComponentChildren
}

/** A plain screen: the bar over a body that scrolls. */
export function Frame(props: FrameProps) {
  const { title, onBack, actions, isGrey, onNearEnd, header, overlay, children } = props
  const scroller = useRef<HTMLElement>(null)
  useNearEnd(scroller, () => onNearEnd?.())
  return (
    <div class={styles.page} data-grey={isGrey}>
      <BackBar
        title={title}
        backgroundColor={props.barColor ?? 'var(--surface)'}
        onBack={onBack}
        actions={actions}
      />
      {header}
      <main ref={scroller} class={styles.body} data-tab={!onBack}>
        {children}
      </main>
      {overlay}
    </div>
  )
}

/** An action of the bar that is a sign alone. */
export const BarAction = (props: { glyph: 'help' | 'share'; label: string; onTap: () => void }) => (
  <button class={styles.action} aria-label={props.label} onClick={props.onTap}>
    <Glyph name={props.glyph} size={22} />
  </button>
)

/** Stands in for what is still to come. */
export const Waiting = () => (
  <div class={styles.waiting}>
    <LoadingView color="var(--text-faint)" />
  </div>
)

/** A piece of advice after a light bulb. */
export const Advice = ({ text, isPill }: { text: string; isPill?: boolean }) => (
  <p class={styles.advice} data-pill={isPill}>
    <Glyph name="lightBulb" size={15} />
    <span>{text}</span>
  </p>
)
