import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import { BackArrow } from '../../widget/back_arrow'
import { AppBar } from '../../widget/bars'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { Glyph } from '../../widget/icons/glyph'
import { IconType } from '../../widget/icons/icon_type'
import { useNearEnd } from '../../widget/lists/use_near_end'
import { LoadingView } from '../../widget/loading_view'
import styles from './frame.module.css'

interface FrameProps {
  title: string
  /** A tab has no way back. */
  onBack?: () => void
  actions?: ComponentChildren
  /** Behind white cards. */
  isGrey?: boolean
  onNearEnd?: () => void
  /** Stands between the bar and what scrolls. */
  header?: ComponentChildren
  /** Lies over the screen, and doesn't scroll. */
  overlay?: ComponentChildren
  children: ComponentChildren
}

/** A screen of this area: the bar over a body that scrolls. */
export function Frame({ title, onBack, actions, isGrey, onNearEnd, header, overlay, children }: FrameProps) {
  const scroller = useRef<HTMLElement>(null)
  useNearEnd(scroller, () => onNearEnd?.())
  return (
    <div class={styles.page} data-grey={isGrey}>
      <AppBar
        title={title}
        backgroundColor="var(--surface)"
        leadingWidth={60}
        leading={onBack && <BackArrow onTap={onBack} />}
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

export const RobotIcon = ({ isOnDark }: { isOnDark?: boolean }) => (
  <CustomIcon
    iconType={IconType.Robot}
    iconWidth={18}
    iconColor={isOnDark ? '#fff' : '#000'}
    color2={isOnDark ? '#000' : 'var(--accent-bright)'}
    color3={isOnDark ? '#fff' : '#000'}
    strokeWidth={1}
  />
)
