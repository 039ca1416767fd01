import type { ComponentChildren } from 'preact'
import styles from './bars.module.css'
import { Glyph } from './icons/glyph'

export interface AppBarProps {
  leading: ComponentChildren
  /** A text, or a `RemarkText`. */
  title: ComponentChildren
  actions?: ComponentChildren
  backgroundColor?: string
  leadingWidth?: number
  toolbarHeight?: number
}

/** The bar on top of a full screen. It takes the room of the phone's status bar, too. */
export const AppBar = ({
  leading,
  title,
  actions,
  backgroundColor,
  leadingWidth = 45,
  toolbarHeight,
}: AppBarProps) => (
  <header class={styles.bar} style={{ backgroundColor, '--toolbar': toolbarHeight && `${toolbarHeight}px` }}>
    <div class={styles.leading} style={{ width: `${leadingWidth}px` }}>
      {leading}
    </div>
    <h1 class={styles.title}>{title}</h1>
    <div class={styles.actions}>{actions}</div>
  </header>
)

interface TextButtonProps {
  text: string
  onTap: () => void
  textColor?: string
}

/** A text in a bar: 取消, 完成 … */
export const TextButton = ({ text, onTap, textColor }: TextButtonProps) => (
  <button class={styles.textButton} style={{ color: textColor }} onClick={onTap}>
    {text}
  </button>
)

interface NextProps {
  text: string
  onTap: () => void
  /** Whether the step may be taken. A tap always calls `onTap`, which may tell what is missing. */
  isReady?: boolean
  fontSize?: number
}

/** The pill at the right of a bar that leads to the next step. */
export const Next = ({ text, onTap, isReady = true, fontSize = 16 }: NextProps) => (
  <button
    class={styles.next}
    data-ready={isReady}
    aria-disabled={!isReady}
    style={{ fontSize: `${fontSize}px` }}
    onClick={onTap}
  >
    {text}
  </button>
)

/** Three dots that only show while they are pressed. */
export const IconButton = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.iconButton} aria-label="更多" onClick={onTap}>
    <Glyph name="moreHoriz" size={20} color="transparent" />
  </button>
)

/** Leads back from a screen whose picture reaches up to its top edge. */
export const RoundWhiteButton = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.roundWhiteButton} aria-label="返回" onClick={onTap}>
    <span>
      <Glyph name="arrowBack" size={20} />
    </span>
  </button>
)

/** Closes a dialog. */
export const DialogActionButton = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.dialogActionButton} aria-label="关闭" onClick={onTap}>
    <Glyph name="close" size={20} />
  </button>
)

interface LineProps {
  color?: string
  height?: number
  /** As in CSS; the line fills the rest of its place. */
  margin?: string
}

export const SplitLine = ({ color = 'var(--ground)', height = 1, margin }: LineProps) => (
  <div class={styles.line} style={{ height: `${height}px`, margin, backgroundColor: color }} />
)

/** A line with soft edges. */
export const ShadowSplitLine = ({ color = '#0000001f', height = 0.5, margin }: LineProps) => (
  <div
    class={styles.line}
    style={{ height: `${height}px`, margin, backgroundColor: color, boxShadow: `0 0 0.5px ${color}` }}
  />
)

interface ShadowTextProps {
  text: string
  bottom?: number
  right?: number
}

/** A caption in the corner of a picture. */
export const BottomRightShadowText = ({ text, bottom = 6, right = 10 }: ShadowTextProps) => (
  <span class={styles.shadowText} style={{ bottom: `${bottom}px`, right: `${right}px` }}>
    {text}
  </span>
)
