import type { ComponentChildren } from 'preact'
import styles from './progress_card.module.css'

/** A ring in a box of 90 that fills clockwise from its top, around the percentage. */
function ProgressPainter({ progress, label }: { progress: number; label: string }) {
  const circle = { cx: 45, cy: 45, r: 35, fill: 'none' }
  return (
    <svg width={90} height={90} role="progressbar" aria-label={label} aria-valuenow={progress}>
      <circle {...circle} stroke="var(--ground)" stroke-width={6} />
      {progress > 0 && (
        <circle {...circle} class={styles.arc} pathLength={100} stroke-dasharray={`${progress} 100`} />
      )}
      <text x={45} y={45}>
        {progress}%
      </text>
    </svg>
  )
}

interface ProgressCardProps {
  /** In percent. */
  progress: number
  text: string
  /** A button at the top left. */
  leading?: ComponentChildren
}

/** The whole of a dialog that waits for long work: a card over the blurred screen. */
export const ProgressCard = ({ progress, text, leading }: ProgressCardProps) => (
  <div class={styles.veil} role="dialog" aria-label={text}>
    {leading && <div class={styles.leading}>{leading}</div>}
    <div class={styles.card}>
      <ProgressPainter progress={progress} label={text} />
      {text}
    </div>
  </div>
)
