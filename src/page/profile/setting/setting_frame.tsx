import type { ComponentChildren, Ref } from 'preact'
import { BackBar } from '../../../widget/back_arrow'
import styles from './setting_frame.module.css'

interface SettingFrameProps {
  /** The screen that the back arrow leaves. */
  state: { pop(): void }
  title: string
  /** Cards with room around them on grey, rows from edge to edge on grey, or a white page. */
  look?: 'cards' | 'grey' | 'white'
  actions?: ComponentChildren
  /** Stand still above and below what scrolls. */
  top?: ComponentChildren
  bottom?: ComponentChildren
  scroller?: Ref<HTMLDivElement>
  children: ComponentChildren
}

/** What every screen of the settings stands in. */
export const SettingFrame = ({ state, look = 'cards', ...props }: SettingFrameProps) => (
  <main class={styles.page} data-look={look}>
    <BackBar onBack={() => state.pop()} title={props.title} actions={props.actions} />
    {props.top}
    <div ref={props.scroller} class={styles.body}>
      {props.children}
    </div>
    {props.bottom}
  </main>
)

/** Rows that belong together, with hairlines between them. */
export const Card = ({ gapAbove = 10, children }: { gapAbove?: number; children: ComponentChildren }) => (
  <div class={styles.card} style={{ marginTop: `${gapAbove}px` }}>
    {children}
  </div>
)
