import type { ComponentChildren } from 'preact'
import type { PrefEntity } from '../../../utils/pref_entity'
import { Glyph } from '../../../widget/icons/glyph'
import { toUnits } from '../../../widget/screen'
import { Spinner } from '../../../widget/waiting/spinner'
import { TipView } from '../../../widget/state_views'
import styles from './panel_parts.module.css'

// What the panels at the foot of the editor have in common.

interface BottomPanelProps {
  label: string
  /** Its items are spread to both ends; a single one stands at the right. */
  header: ComponentChildren
  children: ComponentChildren
}

export const BottomPanel = ({ label, header, children }: BottomPanelProps) => (
  <section class={styles.panel} aria-label={label}>
    <div class={styles.header}>{header}</div>
    {children}
  </section>
)

export const CloseButton = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.sign} aria-label="收起" onClick={onTap}>
    <Glyph name="chevronDown" size={30} />
  </button>
)

export const ConfirmButton = ({ isEnabled, onTap }: { isEnabled: boolean; onTap: () => void }) => (
  <button class={styles.sign} aria-label="确定" disabled={!isEnabled} onClick={onTap}>
    <Glyph name="done" size={26} />
  </button>
)

interface AutoFitPillProps {
  isOn: boolean
  /** Keeps the choice for the next video. */
  preference: PrefEntity<boolean>
  onChanged: (isOn: boolean) => void
}

/** Whether the new element lasts as long as the whole video. */
export function AutoFitPill({ isOn, preference, onChanged }: AutoFitPillProps) {
  const toggle = () => {
    preference.setVal(!isOn)
    onChanged(!isOn)
  }
  return (
    <button class={styles.autoFit} role="switch" aria-checked={isOn} onClick={toggle}>
      <i>
        <Glyph name="done" size={12} color="#fff" />
      </i>
      自适应视频
    </button>
  )
}

interface TabbedPagesProps {
  titles: string[]
  shown: number
  /** Not called for the tab that is shown. */
  onTapTab: (index: number) => void
  /** Of the pages, as a part of the screen's. */
  height: number
  /** One for each title. */
  pages: ComponentChildren[]
}

/** A page that isn't shown stays laid out, and so keeps its place. */
export const TabbedPages = ({ titles, shown, onTapTab, height, pages }: TabbedPagesProps) => (
  <>
    <div class={styles.tabs} role="tablist">
      {titles.map((title, index) => (
        <button
          key={title}
          role="tab"
          aria-selected={index === shown}
          onClick={() => index !== shown && onTapTab(index)}
        >
          {title}
        </button>
      ))}
    </div>
    <div class={styles.pages} style={{ height: `${toUnits(innerHeight) * height}px` }}>
      {titles.map((title, index) => (
        <div key={title} role="tabpanel" aria-label={title} inert={index !== shown}>
          {pages[index]}
        </div>
      ))}
    </div>
  </>
)

interface MissingListProps {
  isLoading: boolean
  pictureSize?: number
  onRefresh: () => void
}

/** Stands for a list of stickers or sounds that hasn't come. */
export const MissingList = ({ isLoading, pictureSize, onRefresh }: MissingListProps) =>
  isLoading ? (
    <div class={styles.loading}>
      <Spinner size={20} color="#353e354d" track="#353e351a" />
    </div>
  ) : (
    <TipView
      image="images/ic_no_network.png"
      text="似乎与网络断开了"
      buttonText="刷新"
      paddingVertical={50}
      size={pictureSize}
      onTap={onRefresh}
    />
  )
