// The views of voices and texts. Their colours are properties, which `onLight` sets for a white ground.
import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { graphemesIn } from '../../model/graphemes'
import { formatDuration } from '../../utils/duration_labels'
import { AudioIconPainter } from '../audio/audio_icon_painter'
import { FailedMark } from '../chat/chat_bubbles'
import { NoticeLine } from '../chat/notice_line'
import type { Run } from '../chat/notice_lines'
import { Glyph } from '../icons/glyph'
import { toUnits } from '../screen'
import { EmojiText } from '../text/emoji_text'
import { TimeLabel } from '../text/time_label'
import { nothingRecognised } from '../text/whole_texts'
import styles from './play_item_views.module.css'
import { spokenLength, type TextItem, type VoiceItem } from './play_items'
import type { Player } from './player'
import { usePlayer } from './use_player'

/** A class for whatever holds these views on a white ground. */
export const onLight = styles.onLight

/** The longest voice that can be sent; one that is a little longer still shows this. */
const maxSecond = 15

const ProgressLine = ({ progress }: { progress: number }) => (
  <span
    class={styles.line}
    role="progressbar"
    aria-label="播放进度"
    aria-valuenow={Math.round(progress * 100)}
    style={{ '--progress': progress }}
  />
)

/** A voice: how much of it has been heard, and what it says. */
export function AudioPlayerControl({ player, item }: { player: Player; item: VoiceItem }) {
  const progress = usePlayer(player, () => player.progressOf(item))
  const isSounding = usePlayer(player, () => player.isRunning(item) && !player.isVolumeOff)
  const { duration, asrContent } = item.audio
  const limit = duration < (maxSecond + 2) * 1_000_000 ? { maxSecond } : {}
  return (
    <div class={styles.voice} data-play-key={item.key}>
      <ProgressLine progress={progress} />
      <div>
        <div class={styles.bar}>
          <AudioIconPainter color="currentColor" width={18} isPlaying={isSounding} />
          <span>{formatDuration(duration * progress, { ...limit, zeroToOne: false })}</span>
          <i style={{ '--progress': progress }} />
          <span>{formatDuration(duration, limit)}</span>
        </div>
        <p class={styles.transcript} data-empty={!asrContent}>
          <EmojiText text={asrContent || nothingRecognised} />
        </p>
      </div>
    </div>
  )
}

/** On the screen, the character or emoji that holds the code unit at `index`. An emoji's picture counts as its name. */
function boxAt(text: HTMLElement, index: number): DOMRect | undefined {
  const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
  for (let rest = index, node = nodes.nextNode(); node; node = nodes.nextNode()) {
    const words = node instanceof Text ? node.data : node instanceof HTMLImageElement ? node.alt : ''
    if (rest >= words.length) rest -= words.length
    else if (node instanceof HTMLImageElement) return node.getBoundingClientRect()
    else {
      const { index: start, segment } = graphemesIn(words).containing(rest)!
      const range = new Range()
      range.setStart(node, start)
      range.setEnd(node, start + segment.length)
      return [...range.getClientRects()].at(-1)
    }
  }
  return undefined
}

interface TtsUnderlineTextViewProps {
  player: Player
  item: TextItem
  /** The item's text as it is drawn, with the same characters. */
  children: ComponentChildren
}

/** A text that is read aloud, with a bar under the character being spoken. */
export function TtsUnderlineTextView({ player, item, children }: TtsUnderlineTextViewProps) {
  const { text } = item
  const spoken = usePlayer(player, () => spokenLength(text, player.progressOf(item)))
  const isUnderlined = usePlayer(player, () => player.item?.key === item.key && !player.hasEnded)
  const words = useRef<HTMLParagraphElement>(null)
  const underline = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const box = isUnderlined && spoken > 0 && boxAt(words.current!, spoken - 1)
    underline.current!.hidden = !box
    if (!box) return
    const origin = words.current!.getBoundingClientRect()
    Object.assign(underline.current!.style, {
      width: `${toUnits(box.width)}px`,
      translate: `${toUnits(box.left - origin.left)}px ${toUnits((box.top + box.bottom) / 2 - origin.top)}px`,
    })
  })
  return (
    <div class={styles.text} data-play-key={item.key}>
      <ProgressLine progress={spoken / (text.length || 1)} />
      <div>
        <p ref={words}>{children}</p>
        <i ref={underline} class={styles.underline} />
      </div>
    </div>
  )
}

/** A sentence whose names and links stand out and can be tapped. */
export const SpokenLine = ({ runs, ...view }: { player: Player; item: TextItem; runs: Run[] }) => (
  <TtsUnderlineTextView {...view}>
    <span class={styles.sentence}>
      <NoticeLine runs={runs} linkClass={styles.link} />
    </span>
  </TtsUnderlineTextView>
)

/** Opens a summary; with children, another part of what is played. */
export const QuoteChip = ({ children }: { children?: ComponentChildren }) => (
  <span class={styles.chip}>{children ?? <Glyph name="quote" size={15} color="#fff" />}</span>
)

interface RowHeadProps {
  /** Counts the messages of a group from 1. */
  number?: number
  createdAt: number
  isFailed?: boolean
}

export const RowHead = ({ number, createdAt, isFailed }: RowHeadProps) => (
  <div class={styles.head}>
    {number && <b>{number}</b>}
    <TimeLabel at={createdAt} />
    {isFailed && <FailedMark size={14} />}
  </div>
)
