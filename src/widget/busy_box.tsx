import styles from './busy_box.module.css'
import { LoadingView } from './loading_view'

interface BusyBoxProps {
  color?: string
  /** For what mostly comes at once: seen only after a moment. */
  isLate?: boolean
}

/** Stands over the middle of a screen while that saves or is fetched. The screen around it stays usable. */
export const BusyBox = ({ color = 'var(--accent-bright)', isLate }: BusyBoxProps) => (
  <div class={styles.box} data-late={isLate}>
    <LoadingView color={color} dotSize={8} spacing={4} />
  </div>
)
