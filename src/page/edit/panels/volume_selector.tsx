import type { TargetedPointerEvent } from 'preact'
import { useRef, useState } from 'preact/hooks'
import { clamp } from '../../../model/numbers'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { toUnits } from '../../../widget/screen'
import type { VolumeSelectorProps } from '../selector/panel_props'
import styles from './volume_selector.module.css'

/** In screen pixels: a finger that moves less has only tapped. */
const slop = 3
const keySteps: Partial<Record<string, number>> = { ArrowLeft: -5, ArrowRight: 5 }

const clamped = (percent: number) => clamp(percent, 0, 100)

/** Reports once for each drag, when that ends. */
export function VolumeSelector({ volume, onChanged }: VolumeSelectorProps) {
  const [percent, setPercent] = useState(Math.round(volume * 100))
  const track = useRef<HTMLElement>(null)
  const drag = useRef<{ from: number; reached?: number } | undefined>(undefined)

  const begin = ({ currentTarget, pointerId, clientX }: TargetedPointerEvent<HTMLElement>) => {
    currentTarget.setPointerCapture(pointerId)
    drag.current = { from: clientX }
  }
  const move = ({ currentTarget, clientX }: TargetedPointerEvent<HTMLElement>) => {
    const finger = drag.current
    if (!finger || (finger.reached === undefined && Math.abs(clientX - finger.from) < slop)) return
    const x = toUnits(clientX - currentTarget.getBoundingClientRect().left)
    finger.reached = clamped(Math.floor((x / track.current!.offsetWidth) * 100))
    setPercent(finger.reached)
  }
  const end = () => {
    if (drag.current?.reached !== undefined) onChanged(drag.current.reached / 100)
    drag.current = undefined
  }
  const step = ({ key }: KeyboardEvent) => {
    const next = clamped(percent + (keySteps[key] ?? 0))
    if (next === percent) return
    setPercent(next)
    onChanged(next / 100)
  }

  return (
    <div class={styles.volume}>
      <CustomIcon
        iconType={percent ? IconType.VolumeOn : IconType.VolumeOff}
        iconWidth={18}
        iconColor="#fff"
        strokeWidth={1.5}
      />
      <div
        class={styles.slider}
        role="slider"
        tabIndex={0}
        aria-label="音量"
        aria-valuenow={percent}
        onPointerDown={begin}
        onPointerMove={move}
        onLostPointerCapture={end}
        // Or a quick drag ends in an unseen fling, which swallows the next tap.
        onTouchMove={event => event.preventDefault()}
        onKeyDown={step}
      >
        <i ref={track} style={{ '--filled': `${percent}%` }} />
      </div>
      {percent}
    </div>
  )
}
