import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { TtsManager } from '../../manager/sound/tts_manager'
import type { Audio } from '../../model/audio'
import { PageState, state } from '../../navigation/page_state'
import { runBusy } from '../../utils/run_busy'
import { AudioSeekBarChatControl } from '../audio/audio_seek_bar_chat_control'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { Spinner } from '../waiting/spinner'
import type { AtUserMap } from '../text/mention_text'
import { useOwnState } from '../use_own_state'
import styles from './tts_chat_control.module.css'

interface TtsChatControlProps {
  /** Names the playback and its file. */
  id: string
  text: string
  atUsers: AtUserMap
}

export class TtsChatControlState extends PageState<TtsChatControlProps> {
  @state accessor isGenerating = false
  @state accessor audio: Audio | undefined = undefined

  get speakText(): string {
    return TtsManager.formatContentText(this.args.atUsers, this.args.text)
  }

  async startTextToSpeech() {
    const { id } = this.args
    const speak = async () => {
      // Its turn begins with the tap, so that whatever ends a voice ends this one before it is heard.
      AudioPlayerManager.stop()
      AudioPlayerManager.currentAudioId = id
      const path = await TtsManager.startTextToAudio(id, this.speakText)
      this.audio = await AudioPlayerManager.generateAudioData(id, path)
      if (this.mounted && AudioPlayerManager.isPlayAudio(id)) AudioPlayerManager.play(id, path)
    }
    await runBusy(this, 'isGenerating', speak, '语音生成失败，请重试')
  }
}

/** Has the phone read a text aloud. Once it has, the text is a voice like any other. */
export function TtsChatControl(props: TtsChatControlProps) {
  const speech = useOwnState(TtsChatControlState, props, props.id)
  const { audio, speakText, isGenerating } = speech
  if (!speakText) return null
  return (
    <div class={styles.control}>
      {audio ? (
        <AudioSeekBarChatControl audioId={props.id} audio={audio} text={speakText} />
      ) : (
        <button class={styles.pill} aria-busy={isGenerating} onClick={() => void speech.startTextToSpeech()}>
          <CustomIcon iconType={IconType.Tts} iconWidth={14} iconColor="currentColor" strokeWidth={1.2} />
          文字转语音
          {isGenerating && <Spinner size={12} color="currentColor" track="var(--line)" />}
        </button>
      )}
    </div>
  )
}
