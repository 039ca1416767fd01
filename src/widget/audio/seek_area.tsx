import type { ComponentChildren, Ref, TargetedPointerEvent } from 'preact'
import { useRef } from 'preact/hooks'
import { formatWaveDuration } from '../../utils/duration_labels'
import { toUnits } from '../screen'
import styles from './seek_area.module.css'

/** No finger rests quite still. In units. */
const tremble = 3

/** A voice or a video. */
interface Track {
  /** In microseconds. */
  readonly position: number
  /** From 0 to 1. */
  readonly progress: number
  /** A finger has come down. */
  hold?(): void
  drag(percent: number): void
  drop(): void
  /** The finger was taken for something else. Without this, it has dropped. */
  cancel?(): void
}

interface SeekAreaProps {
  track: Track
  /** What a finger has to cross to go through the whole track, in units; without it, the whole area. */
  length?: number
  areaRef?: Ref<HTMLSpanElement>
  children: ComponentChildren
}

/** Where a finger moves a track's position. A tap moves nothing. Keys and screen readers move it, too. */
export function SeekArea({ track, length, areaRef, children }: SeekAreaProps) {
  const start = useRef<number | undefined>(undefined)
  const isDragged = useRef(false)

  const follow = (event: TargetedPointerEvent<HTMLSpanElement>) => {
    if (start.current === undefined) return
    const area = event.currentTarget
    isDragged.current ||= Math.abs(toUnits(event.clientX - start.current)) > tremble
    if (!isDragged.current) return
    area.setPointerCapture(event.pointerId)
    const { left, width } = area.getBoundingClientRect()
    track.drag((100 * toUnits(event.clientX - left)) / (length ?? toUnits(width)))
  }
  const release = ({ type }: PointerEvent) => {
    start.current = undefined
    if (!isDragged.current) return
    if (type === 'pointercancel' && track.cancel) track.cancel()
    else track.drop()
  }
  return (
    <span
      ref={areaRef}
      class={styles.area}
      onPointerDown={event => {
        start.current = event.clientX
        isDragged.current = false
        track.hold?.()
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
        aria-valuetext={formatWaveDuration(track.position)}
        value={Math.round(track.progress * 100)}
        onInput={event => track.drag(event.currentTarget.valueAsNumber)}
        onChange={() => track.drop()}
      />
    </span>
  )
}
