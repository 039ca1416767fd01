import { useLayoutEffect, useRef } from 'preact/hooks'
import { page } from '../../../navigation/page_state'
import { formatWaveDuration } from '../../../utils/duration_labels'
import { AudioWavePainter } from '../../../widget/audio/audio_wave_control'
import { Glyph } from '../../../widget/icons/glyph'
import { LoadingView } from '../../../widget/waiting/loading_view'
import { Spinner } from '../../../widget/waiting/spinner'
import { Advice } from '../../../widget/frame'
import styles from './import.module.css'
import { ProcessAudioPageState } from './process_audio_page_state'
import { cutSeconds, type Handle } from './trim'

const bars = { height: 40, strokeWidth: 2, spacing: 4 }
/** How far an arrow key moves a handle, in microseconds. */
const keySteps: Partial<Record<string, number>> = { ArrowLeft: -500_000, ArrowRight: 500_000 }

interface Props {
  state: ProcessAudioPageState
}

function TrimHandle({ state, handle, label }: Props & { handle: Handle; label: string }) {
  const { duration, [handle]: time } = state.trim
  const lastX = useRef(0)
  return (
    <div
      class={styles.handle}
      style={{ translate: `${(100 * time) / duration}cqw` }}
      data-handle={handle}
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemax={duration / 1e6}
      aria-valuenow={time / 1e6}
      aria-valuetext={formatWaveDuration(time)}
      onPointerDown={({ currentTarget, pointerId, clientX }) => {
        currentTarget.setPointerCapture(pointerId)
        lastX.current = clientX
        state.dropPreview()
      }}
      onPointerMove={({ currentTarget, pointerId, clientX }) => {
        if (!currentTarget.hasPointerCapture(pointerId)) return
        // Both in screen pixels.
        const { width } = currentTarget.parentElement!.getBoundingClientRect()
        state.move(handle, ((clientX - lastX.current) / width) * duration)
        lastX.current = clientX
      }}
      onKeyDown={({ key }) => keySteps[key] && state.move(handle, keySteps[key])}
    >
      <Glyph name="scissors" size={16} />
      <i />
      <span>{formatWaveDuration(time)}</span>
    </div>
  )
}

/** White where it is kept, with what has been heard in colour; black where it is cut off. */
function Waveform({ state }: Props) {
  const area = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => void state.loadWaveform(Math.floor(area.current!.clientWidth / bars.spacing)), [])
  const { start, end, duration } = state.trim
  const layer = { ...bars, waveData: state.samples }
  return (
    <div ref={area} class={styles.waveform}>
      <AudioWavePainter
        {...layer}
        progress={state.progress}
        playedColor="var(--purple-deep)"
        unplayedColor="#fff"
      />
      <AudioWavePainter
        {...layer}
        progress={start / duration}
        playedColor="#000"
        unplayedColor="transparent"
      />
      <AudioWavePainter {...layer} progress={end / duration} playedColor="transparent" unplayedColor="#000" />
      <TrimHandle state={state} handle="start" label="起点" />
      <TrimHandle state={state} handle="end" label="终点" />
    </div>
  )
}

const Editor = ({ state }: Props) => (
  <>
    <p class={styles.length}>
      <Glyph name="clock" size={18} />
      当前剪裁时长:{cutSeconds(state.trim)}秒
    </p>
    <Waveform state={state} />
    <button
      class={styles.play}
      aria-label={state.isPlaying ? '停止' : '播放'}
      aria-busy={state.isCuttingPreview}
      onClick={() => void state.togglePreview()}
    >
      {state.isCuttingPreview ? (
        <Spinner size={20} color="#fff" track="#ffffff4d" />
      ) : (
        <Glyph name={state.isPlaying ? 'pause' : 'play'} size={26} />
      )}
    </button>
    <Advice text="上传语音时长请保持在2到12秒之间，清晰单人声音，无其它杂音。" />
  </>
)

export const ProcessAudioPage = page(ProcessAudioPageState, ({ state }) => (
  <div class={styles.page} role="dialog" aria-label="剪裁音频">
    <div class={styles.scrim} onClick={() => state.pop()} />
    <div class={styles.card}>
      {state.trim.duration ? <Editor state={state} /> : <LoadingView />}
      {state.isBusy && (
        <div class={styles.cover}>
          <LoadingView />
        </div>
      )}
    </div>
    <button class={styles.back} onClick={() => state.pop()}>
      <Glyph name="undo" size={18} />
      返回
    </button>
    <button class={styles.upload} onClick={() => void state.startCutAndUpload()}>
      <Glyph name="upload" size={18} />
      剪裁并上传
    </button>
  </div>
))
