import styles from './busy_box.module.css'
import { LoadingView } from './loading_view'

/**
 * Stands over the middle of a screen while that saves or is fetched. What comes at once never shows it, and the screen
 * stays usable. Where no screen says that it is busy, `appNavigator.showBusy` does.
 */
export const BusyBox = ({ color = 'var(--accent-bright)' }: { color?: string }) => (
  <div class={styles.box}>
    <LoadingView color={color} dotSize={8} spacing={4} />
  </div>
)
