import type { TargetedPointerEvent } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { heldByKey } from '../gestures/held_by_key'
import { toUnits } from '../screen'
import { useOwnState } from '../use_own_state'
import styles from './send_audio.module.css'
import { SendAudioIcon, type SendAudioLook, SendAudioPainter } from './send_audio_painter'
import { type Point, type SendAudioArgs, SendAudioState } from './send_audio_state'

/** In milliseconds: says that what is said is recorded. */
const knock = 30

/** A key doesn't slide. */
const still: Point = { x: 0, y: 0 }

/** Records a voice for as long as it's held. Sliding up throws it away. */
export function SendAudioButton({ tip, colors, loadingColor, ...args }: SendAudioArgs & SendAudioLook) {
  const recorder = useOwnState(SendAudioState, args)
  const button = useRef<HTMLButtonElement>(null)
  const layer = useRef<HTMLDivElement>(null)
  const { isRecording, isHearing } = recorder

  useLayoutEffect(() => {
    // Above everything else, wherever on the screen the button lies.
    if (isRecording) layer.current!.showPopover()
  }, [isRecording])
  useLayoutEffect(() => {
    if (isHearing) navigator.vibrate?.(knock)
  }, [isHearing])
  // With every drawing, since the button's screen may still be sliding in.
  useLayoutEffect(() => {
    if (!isRecording) return
    const { style } = layer.current!
    const [from, to] = [layer.current!, button.current!].map(element => element.getBoundingClientRect())
    style.setProperty('--x', `${toUnits(to!.left - from!.left)}px`)
    style.setProperty('--y', `${toUnits(to!.top - from!.top)}px`)
  })

  /** Only the finger that presses counts. */
  const by = (act: (point: Point) => void) => (event: TargetedPointerEvent<HTMLButtonElement>) => {
    if (event.isPrimary) act({ x: toUnits(event.clientX), y: toUnits(event.clientY) })
  }
  return (
    <span class={styles.place}>
      <button
        ref={button}
        class={styles.button}
        aria-label="按住说话"
        aria-pressed={isRecording}
        onPointerDown={event => {
          if (event.button !== 0) return
          event.currentTarget.setPointerCapture(event.pointerId)
          by(point => void recorder.press(point))(event)
        }}
        onPointerMove={by(point => recorder.move(point))}
        onPointerUp={by(point => recorder.release(point))}
        onPointerCancel={by(() => recorder.cancel())}
        {...heldByKey({
          isHeld: isRecording,
          begin: () => void recorder.press(still),
          end: () => recorder.release(still),
          cancel: () => recorder.cancel(),
        })}
      >
        {!isRecording && <SendAudioIcon />}
      </button>
      {isRecording && (
        <div ref={layer} class={styles.layer} popover="manual">
          <div class={styles.origin}>
            <SendAudioPainter
              config={recorder}
              maxDuration={args.maxDuration}
              tip={tip}
              colors={colors}
              loadingColor={loadingColor}
            />
          </div>
        </div>
      )}
    </span>
  )
}
