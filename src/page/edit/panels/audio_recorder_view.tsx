import { heldByKey } from '../../../widget/gestures/held_by_key'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { ProgressRing } from '../../../widget/waiting/progress_ring'
import { Spinner } from '../../../widget/waiting/spinner'
import { useOwnState } from '../../../widget/use_own_state'
import type { AudioRecorderViewProps } from '../selector/panel_props'
import { AudioRecorderViewState, longestVoiceOver } from './audio_recorder_state'
import styles from './audio_recorder_view.module.css'
import { BottomPanel, CloseButton } from './panel_parts'

const ring = { size: 70, color: 'var(--accent)' }

function AudioProgressBar({ elapsed, isWaiting }: { elapsed: number; isWaiting: boolean }) {
  if (isWaiting) return <Spinner {...ring} track="transparent" />
  if (!elapsed) return null
  return <ProgressRing {...ring} strokeWidth={5} value={elapsed / longestVoiceOver} label="录音时长" />
}

/** Records a voice-over for as long as its button is held. */
export function AudioRecorderView(props: AudioRecorderViewProps) {
  const state = useOwnState(AudioRecorderViewState, props)
  const { isRecording, isHearing, isProcessing } = state
  const [phase, text] = isProcessing
    ? ['processing', '处理中...']
    : isHearing
      ? ['recording', '录音中...']
      : ['idle', '按住录音']
  return (
    <BottomPanel label="录音" header={<CloseButton onTap={props.onClose} />}>
      <div class={styles.recorder}>
        <button
          aria-label="按住录音"
          data-phase={phase}
          onPointerDown={({ currentTarget, pointerId }) => {
            currentTarget.setPointerCapture(pointerId)
            void state.startRecording()
          }}
          onLostPointerCapture={() => void state.stopRecording()}
          {...heldByKey({
            isHeld: isRecording,
            begin: () => void state.startRecording(),
            end: () => void state.stopRecording(),
          })}
        >
          <CustomIcon iconType={IconType.Record} iconWidth={22} iconColor="#000" strokeWidth={1.2} />
        </button>
        <AudioProgressBar elapsed={state.elapsed} isWaiting={isProcessing || (isRecording && !isHearing)} />
      </div>
      <p class={styles.text}>{text}</p>
    </BottomPanel>
  )
}
