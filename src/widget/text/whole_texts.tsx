import type { ComponentChildren } from 'preact'
import { shortened } from '../../utils/emoji_text'
import { splitText } from '../../utils/emoji_text'
import { EmojiText } from './emoji_text'
import { type AtUserMap, getContentDetailText, MentionText } from './mention_text'
import styles from './text.module.css'

const nobody: AtUserMap = new Map()

interface LinesProps {
  maxLines: number
  children: ComponentChildren
}

const Lines = ({ maxLines, children }: LinesProps) => (
  <span class={styles.lines} style={{ '-webkit-line-clamp': maxLines }}>
    {children}
  </span>
)

interface EllipsisTextProps {
  text: string
  maxLines: number
  atUserMap?: AtUserMap
  /** Counted as a reader does, an emoji as one. */
  maxLength?: number
  /** Stands before the text, in its own style. */
  prefix?: ComponentChildren
}

/** The beginning of a text; mentions show the remark, but can't be tapped. */
export const EllipsisText = ({
  text,
  maxLines,
  atUserMap = nobody,
  maxLength = 100,
  prefix,
}: EllipsisTextProps) => (
  <Lines maxLines={maxLines}>
    {prefix}
    <EmojiText text={shortened(getContentDetailText(atUserMap, text), maxLength)} />
  </Lines>
)

interface ReadMoreTextProps {
  text: string
  atUserMap: AtUserMap
  maxLength: number
  /** Whether mentions are underlined. */
  underline: boolean
}

/** The beginning of a post or comment, with mentions that can be tapped. */
export const ReadMoreText = ({ text, atUserMap, maxLength, underline }: ReadMoreTextProps) => (
  <Lines maxLines={10}>
    <MentionText
      text={shortened(text, maxLength)}
      atUserMap={atUserMap}
      look={underline ? 'underlined' : 'plain'}
    />
  </Lines>
)

/** What somebody says, with stage directions in grey: 你好（笑）. */
export const SplitTextItem = ({ text, fontSize = 18 }: { text: string; fontSize?: number }) => (
  <span class={styles.staged} style={{ fontSize: `${fontSize}px` }}>
    {splitText(text).map((piece, index) => (/[(（]/.test(piece) ? <i key={index}>{piece}</i> : piece))}
  </span>
)

export const nothingRecognised = '「未识别到语音内容」'

interface AsrContentItemProps {
  /** What was recognised of a voice. */
  text: string
  atUserMap?: AtUserMap
  /** CSS colours, from the left edge to the corner at the bottom right. */
  asrGradientColors?: [string, string]
  /** In units; without it as wide as a message may be. */
  maxWidth?: number
}

/** The box under a voice message that shows what it says. */
export const AsrContentItem = ({
  text,
  atUserMap = nobody,
  asrGradientColors,
  maxWidth,
}: AsrContentItemProps) => (
  <div
    class={styles.speech}
    data-empty={!text}
    style={{
      backgroundImage: asrGradientColors && `linear-gradient(100deg, ${asrGradientColors.join()})`,
      maxWidth: maxWidth && `${maxWidth + 40}px`,
    }}
  >
    <MentionText text={text || nothingRecognised} atUserMap={atUserMap} />
  </div>
)
