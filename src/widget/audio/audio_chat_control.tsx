import { audioTime } from '../../utils/duration_labels'
import { FlickrLoadingWidget } from '../waiting/loading_view'
import { SplitTextItem } from '../text/whole_texts'
import { useLongPress } from '../gestures/use_long_press'
import { useOwnState } from '../use_own_state'
import { AudioIconPainter } from './audio_icon_painter'
import styles from './audio_chat_control.module.css'
import { voiceWidth } from './voice_look'
import { type VoiceArgs, VoiceState } from './voice_state'

interface VoiceLook {
  /** Whether it is the signed-in user's own. */
  isSender: boolean
  /** CSS colours of the user's own voices. */
  colors: string[]
  /** Of everybody else's. */
  otherColors?: string[]
  /** As in CSS. */
  borderRadius?: string
}

const lookOf = ({
  isSender,
  colors,
  otherColors = ['var(--bubble-light)', 'var(--bubble)'],
  borderRadius,
}: VoiceLook) => ({
  '--fill': `linear-gradient(100deg, ${(isSender ? colors : otherColors).join()})`,
  borderRadius,
})

const Seconds = ({ duration }: { duration: number }) => (
  <span class={styles.seconds}>
    {audioTime(duration)}
    <i>"</i>
  </span>
)

interface AudioChatControlProps extends VoiceArgs, VoiceLook {
  /** Longer voices are wider. */
  widthByDuration: boolean
  onLongPress?: () => void
  /** What tells that this is still the same voice, where its `audioId` can change. */
  voiceKey?: unknown
}

/** A voice as a pill with its length; a tap plays it or stops it. */
export function AudioChatControl({ audioId, audio, onDeleted, ...props }: AudioChatControlProps) {
  const voice = useOwnState(VoiceState, { audioId, audio, onDeleted }, props.voiceKey ?? audioId)
  const held = useLongPress(props.onLongPress)
  const seconds = audioTime(audio.duration)
  return (
    <button
      class={styles.pill}
      style={{ ...lookOf(props), width: `${props.widthByDuration ? voiceWidth(seconds) : 92}px` }}
      aria-label={`语音，${seconds}秒`}
      aria-pressed={voice.isPlaying}
      onClick={() => voice.toggle()}
      {...held}
    >
      <AudioIconPainter color="#000" width={18} isPlaying={voice.isPlaying} />
      <Seconds duration={audio.duration} />
    </button>
  )
}

interface AudioChatItemProps extends VoiceArgs, VoiceLook {
  playable: boolean
  /** The voice is being made. */
  isGenerating: boolean
  /** Making it took too long. */
  isTimeout: boolean
  isFailed: boolean
}

/** A voice as a bubble with its text, also while the voice is still being made. */
export function AudioChatItem({ audioId, audio, onDeleted, ...props }: AudioChatItemProps) {
  const voice = useOwnState(VoiceState, { audioId, audio, onDeleted }, audioId)
  const { playable, isGenerating, isTimeout, isFailed } = props
  const Bubble = playable ? 'button' : 'div'
  return (
    <Bubble
      class={styles.bubble}
      style={lookOf(props)}
      aria-pressed={playable ? voice.isPlaying : undefined}
      onClick={playable ? () => voice.toggle() : undefined}
    >
      <span class={styles.content} data-generating={isGenerating}>
        <span class={styles.head}>
          <AudioIconPainter
            color={isTimeout ? 'var(--text-dim)' : '#000'}
            width={18}
            isPlaying={voice.isPlaying}
          />
          {isTimeout ? (
            <span class={styles.timeout}>语音生成超时</span>
          ) : audio.duration ? (
            <Seconds duration={audio.duration} />
          ) : (
            <span class={styles.loading}>
              {!isFailed && (
                <FlickrLoadingWidget size={20} leftDotColor="#d7ff24e6" rightDotColor="#19dfac99" />
              )}
            </span>
          )}
        </span>
        <SplitTextItem text={audio.asrContent} />
      </span>
    </Bubble>
  )
}
