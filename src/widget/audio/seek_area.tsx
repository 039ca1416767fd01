import type { ComponentChildren, Ref, TargetedPointerEvent } from 'preact'
import { useRef } from 'preact/hooks'
import { formatWaveDuration } from '../../utils/duration_labels'
import { toUnits } from '../screen'
import styles from './seek_area.module.css'
import type { SeekableVoiceState } from './voice_state'

/** No finger rests quite still. In units. */
const tremble = 3

interface SeekAreaProps {
  voice: SeekableVoiceState
  /** What a finger has to cross to hear the whole voice, in units; without it, the whole area. */
  length?: number
  areaRef?: Ref<HTMLSpanElement>
  children: ComponentChildren
}

/** Where a finger moves a voice's position. A tap means nothing here. Keys and screen readers move it, too. */
export function SeekArea({ voice, length, areaRef, children }: SeekAreaProps) {
  const start = useRef<number | undefined>(undefined)
  const isDragged = useRef(false)

  const follow = (event: TargetedPointerEvent<HTMLSpanElement>) => {
    if (start.current === undefined) return
    const area = event.currentTarget
    isDragged.current ||= Math.abs(toUnits(event.clientX - start.current)) > tremble
    if (!isDragged.current) return
    area.setPointerCapture(event.pointerId)
    const { left, width } = area.getBoundingClientRect()
    voice.drag((100 * toUnits(event.clientX - left)) / (length ?? toUnits(width)))
  }
  const release = () => {
    start.current = undefined
    if (isDragged.current) voice.drop()
  }
  return (
    <span
      ref={areaRef}
      class={styles.area}
      onPointerDown={event => {
        start.current = event.clientX
        isDragged.current = false
      }}
      onPointerMove={follow}
      onPointerUp={release}
      onPointerCancel={release}
      onClick={event => {
        // What lies beneath takes taps.
        if (isDragged.current) event.preventDefault()
      }}
    >
      {children}
      <input
        type="range"
        min="0"
        max="100"
        aria-label="播放进度"
        aria-valuetext={formatWaveDuration(voice.position)}
        value={Math.round(voice.progress * 100)}
        onInput={event => voice.drag(event.currentTarget.valueAsNumber)}
        onChange={() => voice.drop()}
      />
    </span>
  )
}
