import { useId } from 'preact/hooks'
import { clamp } from '../../model/numbers'
import { LoadingView } from '../waiting/loading_view'
import styles from './send_audio.module.css'
import type { SendAudioConfig } from './send_audio_state'

export interface SendAudioLook {
  /** What lifting and sliding do. */
  tip: string
  /** CSS colours of the bubble. */
  colors: [string, string, string]
  /** Of the dots that move while the voice is recognised. */
  loadingColor: string
}

interface SendAudioPainterProps extends SendAudioLook {
  config: SendAudioConfig
  /** In microseconds. */
  maxDuration: number
}

// Lengths are in units, from the upper left corner of the button.
const button = 45
const centre = button / 2
const bubbleTop = -110

/** So many seconds before a recording is sent by itself, it says so. */
const countdown = 3

/** A pill with a small round pointer to the button; the further the recording is, the wider. */
function bubblePath(width: number): string {
  const radius = button / 2
  const bottom = bubbleTop + button
  const side = (width - button) / 2
  const tip = 4 * Math.SQRT2
  const arc = (size: number, x: number, y: number) => `A${size} ${size} 0 0 1 ${x} ${y}`
  return [
    `M${button + side} ${bubbleTop}`,
    arc(radius, button + side, bottom),
    `L${centre + 8} ${bottom}L${centre + 4} ${bottom + 5}L${centre + tip} ${bottom + 1}`,
    arc(tip, centre - tip, bottom + 1),
    `L${centre - 4} ${bottom + 5}L${centre - 8} ${bottom}L${-side} ${bottom}`,
    arc(radius, -side, bubbleTop),
    'Z',
  ].join('')
}

function Bubble({ width, colors }: { width: number; colors: string[] }) {
  const id = useId()
  return (
    <g style={{ filter: `drop-shadow(0 2px 4px color-mix(in srgb, ${colors[1]} 50%, transparent))` }}>
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x1={-width / 2} x2={1.5 * width}>
        {colors.map((color, index) => (
          <stop key={index} offset={index / 2} stop-color={color} />
        ))}
      </linearGradient>
      <path d={bubblePath(width)} fill={`url(#${id})`} />
    </g>
  )
}

interface BarsProps {
  /** In units. */
  heights: number[]
  width: number
  y: number
}

const Bars = ({ heights, width, y }: BarsProps) => {
  const bar = width / (2 * heights.length - 1)
  return heights.map((height, index) => (
    <rect
      key={index}
      x={centre - width / 2 + 2 * bar * index}
      y={y - height / 2}
      width={bar}
      height={height}
      rx={Math.min(2, bar / 2)}
    />
  ))
}

const icon = [0.2, 0.4, 0.6, 0.4, 0.2].map(part => part * 24)

/** The five bars on the button. */
export const SendAudioIcon = () => (
  <svg class={styles.drawing}>
    <Bars heights={icon} width={24} y={centre} />
  </svg>
)

/** Darkens its place, and draws the recording around the button; only dots until the microphone is open. */
export function SendAudioPainter({ config, maxDuration, ...look }: SendAudioPainterProps) {
  const { isHearing, isStopping, isRecognising, time, volume, bars } = config
  const isWaiting = isStopping || !isHearing
  const secondsLeft = Math.max(0, Math.trunc((maxDuration - time) / 1e6))
  const level = clamp(volume / 150, 0.1, 0.5)
  const hasBars = !isStopping && secondsLeft > countdown
  return (
    <>
      {!isWaiting && (
        <>
          <div class={styles.dome} />
          <div class={styles.floor} />
          <p class={styles.tip}>{look.tip}</p>
        </>
      )}
      {isHearing && (
        <svg
          class={styles.drawing}
          role="meter"
          aria-label="录音秒数"
          aria-valuenow={Math.trunc(time / 1e6)}
          aria-valuemax={maxDuration / 1e6}
        >
          <Bubble width={100 + 75 * Math.min(1, time / maxDuration)} colors={look.colors} />
          {hasBars && <Bars heights={bars.map(height => 20 * height * level)} width={90} y={-87} />}
        </svg>
      )}
      <p class={styles.state} role="status">
        {isStopping ? isRecognising && '语音识别中...' : !hasBars && `${secondsLeft}秒后自动发送语音`}
      </p>
      {isWaiting ? (
        <span class={styles.loading}>
          <LoadingView color={look.loadingColor} dotSize={8} spacing={4} />
        </span>
      ) : (
        <SendAudioIcon />
      )}
    </>
  )
}
