import { Component } from 'preact'
import type { Audio } from '../../../model/audio'
import { AIVoiceBubble } from '../../../widget/chat/ai_voice_bubble'
import { Glyph } from '../../../widget/icons/glyph'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { nothingRecognised } from '../../../widget/text/whole_texts'
import styles from './chat_rows.module.css'
import type { Talk } from './talk'

export const OpeningLine = ({ audio, isOwn }: { audio: Audio; isOwn: boolean }) => (
  <div class={styles.opening}>
    <span class={styles.label}>语音开场白</span>
    <AIVoiceBubble id={audio.id} audio={audio} isOwn={isOwn} />
  </div>
)

interface ChatRowProps {
  id: string
  audio: Audio | undefined
  isAtRight: boolean
  /** Stands above what the owner said in person. */
  speaker?: string
}

/** A chat never changes, so a new one is the only one that is drawn. */
export class ChatRow extends Component<ChatRowProps> {
  override shouldComponentUpdate({ speaker }: ChatRowProps) {
    return speaker !== this.props.speaker
  }

  override render() {
    const { id, audio, isAtRight, speaker } = this.props
    const { length } = audio?.asrContent || nothingRecognised
    return (
      <div class={styles.chat} data-side={isAtRight ? 'right' : 'left'}>
        {speaker && <span class={styles.label}>{speaker}</span>}
        <div class={styles.voice} style={{ '--characters': length }}>
          <AIVoiceBubble id={id} audio={audio} isOwn={isAtRight} />
        </div>
      </div>
    )
  }
}

export const WaitingBubble = () => (
  <div class={styles.waiting}>
    <LoadingView color="#000" />
  </div>
)

export function EndNotice({ talk }: { talk: Talk }) {
  const { isOver, manuallyEnd } = talk.session
  if (!isOver && !manuallyEnd) return null
  return (
    <p class={styles.notice} data-wide={!manuallyEnd}>
      <Glyph name="lightBulb" size={16} color="var(--yellow)" />
      {manuallyEnd ? `${talk.isEndedByMe ? '你' : '对方'}已主动结束该聊天` : '聊天已结束。'}
    </p>
  )
}
