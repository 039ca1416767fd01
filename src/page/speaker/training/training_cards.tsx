import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import type { Audio } from '../../../model/audio'
import { OSSPutType } from '../../../model/enum/enums'
import { showToast } from '../../../utils/message'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { AudioWaveControl } from '../../../widget/audio/audio_wave_control'
import { SendAudioButton } from '../../../widget/audio/send_audio_button'
import { ownColors } from '../../../widget/audio/voice_look'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { isEnter } from '../../../widget/shell/keyboard'
import { Advice, Frame, Waiting } from '../../../widget/frame'
import { shortestClip, tooShort } from '../import/trim'
import { languageNames } from './language_sheet'
import styles from './training.module.css'
import type { TrainingState } from './training_state'

interface Props {
  state: TrainingState
}

interface TrainingFrameProps extends Props {
  /** At the right of the bar. */
  action: ComponentChildren
  /** On both sides of the recorder. */
  left: ComponentChildren
  right: ComponentChildren
  /** The cards above the one that asks for a recording. */
  children: ComponentChildren
}

/** What both training pages are: cards, and the recorder below them. */
export function TrainingFrame({ state, action, left, right, children }: TrainingFrameProps) {
  const frame = { title: '上传语音', isGrey: true, onBack: () => state.pop() }
  if (!state.speaker)
    return (
      <Frame {...frame}>
        <Waiting />
      </Frame>
    )
  return (
    <Frame
      {...frame}
      actions={<span class={styles.action}>{action}</span>}
      overlay={
        <>
          {/* Only hidden, since a recording may be on its way. */}
          <footer class={styles.panel} hidden={state.isEditContent}>
            <span>{left}</span>
            <Recorder state={state} />
            <span>{right}</span>
          </footer>
          {(state.isStarting || state.isEditing) && <BusyBox />}
        </>
      }
    >
      <div class={styles.cards}>
        {children}
        <RecordingCard state={state} />
      </div>
    </Frame>
  )
}

function Recorder({ state }: Props) {
  const { sentence } = state
  return (
    <SendAudioButton
      path={state.pcmPath}
      ossPutType={OSSPutType.AISpeakerTrainJobAudio}
      language={state.language}
      enabled
      minDuration={shortestClip}
      maxDuration={state.rules.maxDuration}
      tip="松开添加  上滑取消"
      colors={ownColors}
      loadingColor="#000"
      onRecording={() => AudioPlayerManager.stop()}
      onTooShort={() => showToast(tooShort)}
      onResult={asrRequestId => void state.editSpkResSpeaker(asrRequestId, sentence)}
    />
  )
}

export const LanguageChip = ({ state }: Props) => (
  <button class={styles.language} onClick={() => void state.switchLanguage()}>
    <Glyph name="globe" size={16} />
    {languageNames[state.language]}
    <Glyph name="chevronDown" size={16} />
  </button>
)

/** `role` tells this playback from others of the same sound. */
export const Wave = ({ audio, role }: { audio: Audio; role: 'audioResource' | 'tryAudio' }) => (
  <div class={styles.wave}>
    <AudioWaveControl key={audio.id} audioId={audio.id + role} audio={audio} />
  </div>
)

function CorrectionField({ state }: Props) {
  const field = useRef<HTMLTextAreaElement>(null)
  const { isEditContent, content } = state
  useLayoutEffect(() => {
    const text = field.current!
    if (!isEditContent) return text.blur()
    text.focus()
    text.setSelectionRange(text.value.length, text.value.length)
    // Leaves room for its buttons above the keyboard.
    text.scrollIntoView({ block: 'start' })
  }, [isEditContent])
  return (
    <textarea
      ref={field}
      class={styles.field}
      aria-label="校正文本"
      placeholder="请输入校正文本"
      enterkeyhint="done"
      readOnly={!isEditContent}
      value={content}
      onInput={({ currentTarget }) => (state.content = currentTarget.value)}
      onKeyDown={event => {
        if (!isEnter(event) || !isEditContent) return
        event.preventDefault()
        void state.editSpkResSpeakerContent(state.content)
      }}
    />
  )
}

/** The clip of the sentence on screen, if it has one, with what was heard in it. */
export const ClipCard = ({ state }: Props) =>
  state.clip && (
    <section class={styles.card} aria-label="已上传的语音">
      <Wave audio={state.clip} role="audioResource" />
      <CorrectionField state={state} />
      <div class={styles.buttons}>
        {state.isEditContent ? (
          <>
            <button class={styles.pill} data-tone="red" onClick={() => state.updateAsrContent()}>
              <Glyph name="close" size={16} />
              取消
            </button>
            <button class={styles.pill} onClick={() => void state.editSpkResSpeakerContent(state.content)}>
              <Glyph name="done" size={16} />
              校正
            </button>
          </>
        ) : (
          <button class={styles.pill} onClick={() => state.updateAsrContent({ isEditContent: true })}>
            <CustomIcon iconType={IconType.Edit} iconWidth={14} iconColor="#fff" strokeWidth={1.5} />
            校正文本
          </button>
        )}
      </div>
      <Advice text="语音内容与识别文本高度匹配，可降低生成的机器人出现卡顿、吞字等情况。" />
    </section>
  )

const RecordingCard = ({ state }: Props) => (
  <section class={styles.card}>
    <p class={styles.hint}>
      {state.clip
        ? '按住下方按钮重新录制语音\n或上传本地音频替换语音'
        : '按住下方按钮录制语音\n或上传本地音频'}
    </p>
    <div class={styles.buttons}>
      <button class={styles.pill} onClick={() => void state.uploadLocalAudio()}>
        上传本地音频
      </button>
    </div>
    <Advice text="请上传清晰、单人声音，音频无其它杂音，否则会影响机器人生成的质量。" />
  </section>
)
