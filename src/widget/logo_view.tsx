import { AudioIconPainter } from './audio/audio_icon_painter'
import styles from './logo_view.module.css'

/** The app's mark: five sound bars in a black tile. */
export const LogoView = ({ size, borderRadius }: { size: number; borderRadius: number }) => (
  <span
    class={styles.tile}
    style={{ width: `${size}px`, height: `${size}px`, borderRadius: `${borderRadius}px` }}
    role="img"
    aria-label="zelmar"
  >
    <AudioIconPainter color="#fff" width={0.55 * size} />
  </span>
)
