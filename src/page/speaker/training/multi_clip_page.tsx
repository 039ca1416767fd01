import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { Advice } from '../../../widget/frame'
import { RobotIcon } from '../../../widget/speaker/robot_icon'
import { hasFirstClips } from './checklist'
import { UploadAISpeakerAudiosPageState } from './multi_clip_page_state'
import styles from './training.module.css'
import { ClipCard, LanguageChip, TrainingFrame } from './training_cards'

export const UploadAISpeakerAudiosPage = page(UploadAISpeakerAudiosPageState, ({ state }) => (
  <TrainingFrame
    state={state}
    action={
      <button
        class={styles.pill}
        data-tone={state.speaker && hasFirstClips(state.speaker, state.rules.needs) ? 'black' : 'grey'}
        onClick={() => void state.check()}
      >
        开始生成
        <RobotIcon isOnDark />
      </button>
    }
    left={
      <button class={styles.step} aria-label="上一句" onClick={() => state.previous()}>
        <Glyph name="skipPrevious" size={32} />
      </button>
    }
    right={
      state.hasNext && (
        <button class={styles.step} aria-label="下一句" onClick={() => state.next()}>
          <Glyph name="skipNext" size={32} color={state.clip ? '#000' : 'var(--text-pale)'} />
        </button>
      )
    }
  >
    <section class={styles.card}>
      <div class={styles.position}>
        <p>
          <b>{state.index + 1}</b>/{state.sentenceCount}
        </p>
        <LanguageChip state={state} />
      </div>
      <p class={styles.sentence}>{state.sentence?.text}</p>
      <Advice text="以上短句仅作为示例，用户可录制其他内容的短句或上传其他内容的本地音频。" />
    </section>
    <ClipCard state={state} />
  </TrainingFrame>
))
