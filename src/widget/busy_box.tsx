import styles from './busy_box.module.css'
import { LoadingView } from './loading_view'

/** Stands over the middle of a screen while that saves. The screen around it stays usable. */
export const BusyBox = ({ color = 'var(--accent-bright)' }: { color?: string }) => (
  <div class={styles.box}>
    <LoadingView color={color} dotSize={8} spacing={4} />
  </div>
)
