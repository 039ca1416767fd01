import { localPath } from '../../manager/files/source_url'
import { TtsManager } from '../../manager/sound/tts_manager'
import { formatDuration, formatWaveDuration } from '../../utils/duration_labels'
import { runBusy } from '../../utils/run_busy'
import { state } from '../../navigation/page_state'
import { Spinner } from '../waiting/spinner'
import { useLongPress } from '../gestures/use_long_press'
import { useOwnState } from '../use_own_state'
import { AudioIconPainter } from './audio_icon_painter'
import styles from './audio_seek_bar_chat_control.module.css'
import { SeekArea } from './seek_area'
import { SeekableVoiceState, type VoiceArgs } from './voice_state'

interface SpokenTextArgs extends VoiceArgs {
  /** Spoken into the voice's file when that is missing; empty for recorded voices. */
  text: string
}

export class SpokenTextState extends SeekableVoiceState<SpokenTextArgs> {
  @state accessor isSynthesising = false

  protected override async findFile() {
    const { audioId, audio, text } = this.args
    if (text && audio.audioPath.includes('.wav') && !(await localPath(audio.audioPath))) {
      const synthesise = () => TtsManager.startTextToAudio(audioId, text)
      await runBusy(this, 'isSynthesising', synthesise, '语音生成失败，请重试')
    }
    return super.findFile()
  }
}

const trackLength = 100

interface AudioSeekBarChatControlProps extends SpokenTextArgs {
  onLongPress?: () => void
  /** As in CSS. */
  borderRadius?: string
}

/** A voice as a pill with a bar on which its position can be seen and moved. */
export function AudioSeekBarChatControl(props: AudioSeekBarChatControlProps) {
  const { audioId, audio, text, onDeleted, onLongPress, borderRadius } = props
  const voice = useOwnState(SpokenTextState, { audioId, audio, text, onDeleted }, audioId)
  const held = useLongPress(onLongPress)
  const played = `${voice.progress * trackLength}px`
  return (
    // A tap anywhere on the label is one on its button.
    <label class={styles.pill} style={{ borderRadius }} {...held}>
      <button
        class={styles.icon}
        aria-label="语音"
        aria-pressed={voice.isPlaying}
        onClick={() => voice.toggle()}
      >
        <AudioIconPainter color="var(--ink)" width={18} isPlaying={voice.isPlaying} />
      </button>
      <span class={styles.time}>{formatWaveDuration(voice.position)}</span>
      <SeekArea track={voice} length={trackLength}>
        <span class={styles.track}>
          <i style={{ width: played }} />
          <span class={styles.thumb} style={{ left: played }} data-busy={voice.isSynthesising}>
            {voice.isSynthesising && <Spinner size={15} color="var(--ink)" track="#353e3540" />}
          </span>
        </span>
      </SeekArea>
      <span class={styles.time}>{formatDuration(audio.duration)}</span>
    </label>
  )
}
