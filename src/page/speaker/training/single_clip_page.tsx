import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { RobotIcon } from '../../../widget/speaker/robot_icon'
import { UploadAISpeakerAudioPageState } from './single_clip_page_state'
import styles from './training.module.css'
import { ClipCard, LanguageChip, TrainingFrame, Wave } from './training_cards'

export const UploadAISpeakerAudioPage = page(UploadAISpeakerAudioPageState, ({ state }) => {
  const { tryAudio, tryCount = 0 } = state.speaker ?? {}
  return (
    <TrainingFrame
      state={state}
      action={<LanguageChip state={state} />}
      left={
        <button class={styles.pill} data-tone="light" onClick={() => void state.trySpeakerAudio()}>
          <Glyph name="headset" size={16} />
          试听（{tryCount}次）
        </button>
      }
      right={
        <button class={styles.pill} onClick={() => void state.check()}>
          开始生成
          <RobotIcon isOnDark />
        </button>
      }
    >
      <ClipCard state={state} />
      {tryAudio && (
        <section class={styles.card} aria-label="试听语音">
          <h2>试听语音</h2>
          <Wave audio={tryAudio} role="tryAudio" />
        </section>
      )}
    </TrainingFrame>
  )
})
