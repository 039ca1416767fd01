import { useEffect } from 'preact/hooks'
import { heldByKey } from '../gestures/held_by_key'
import { ProgressRing } from '../waiting/progress_ring'
import { useRedraw } from '../use_event'
import styles from './camera.module.css'
import { CameraScreen } from './camera_screen'
import type { RecorderState } from './recorder_state'

/** In milliseconds. */
const ringTick = 50

interface RecorderScreenProps<Args> {
  state: RecorderState<Args>
  /** Over the permissions that are still to be given. */
  heading: string
  onClose: () => void
  /** Of the record button at rest, in units. It grows by a third while it records. */
  buttonSize?: number
}

export const RecorderScreen = <Args,>({
  state,
  heading,
  onClose,
  buttonSize = 75,
}: RecorderScreenProps<Args>) => (
  <CameraScreen state={state} heading={heading} reason="启用权限即可拍摄视频" onClose={onClose}>
    <RecordButton state={state} size={buttonSize} />
    {state.isRecording && <ProgressBar state={state} />}
  </CameraScreen>
)

const RecordButton = <Args,>({ state, size }: { state: RecorderState<Args>; size: number }) => (
  <button
    class={styles.record}
    style={{ '--size': `${size}px` }}
    aria-label="按住拍摄"
    aria-disabled={!state.hasPicture}
    aria-pressed={state.isRecording}
    onPointerDown={event => {
      if (event.button !== 0) return
      event.currentTarget.setPointerCapture(event.pointerId)
      void state.startRecording()
    }}
    onPointerUp={() => state.stopRecording()}
    onPointerCancel={() => state.stopRecording()}
    {...heldByKey({
      isHeld: state.isRecording,
      begin: () => void state.startRecording(),
      end: () => state.stopRecording(),
    })}
  />
)

function ProgressBar({ state }: { state: { progress: number } }) {
  const redraw = useRedraw()
  useEffect(() => {
    const tick = setInterval(redraw, ringTick)
    return () => clearInterval(tick)
  }, [])
  return state.progress > 0 ? (
    <ProgressRing
      value={state.progress}
      size={100}
      strokeWidth={5}
      color="var(--accent-soft)"
      track="var(--placeholder-deep)"
      label="拍摄进度"
    />
  ) : null
}
