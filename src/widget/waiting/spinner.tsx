import styles from './spinner.module.css'

interface SpinnerProps {
  size: number
  color: string
  /** The ring in which the arc turns. */
  track: string
}

export const Spinner = ({ size, color, track }: SpinnerProps) => (
  <span
    class={styles.spinner}
    style={{ width: `${size}px`, height: `${size}px`, borderColor: track, borderTopColor: color }}
    role="progressbar"
    aria-label="加载中"
  />
)
