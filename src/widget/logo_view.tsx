import styles from './logo_view.module.css'

/** The app's mark: five sound bars in a black tile. */
export const LogoView = ({ size, borderRadius }: { size: number; borderRadius: number }) => (
  <span
    class={styles.tile}
    style={{ width: `${size}px`, height: `${size}px`, borderRadius: `${borderRadius}px` }}
    role="img"
    aria-label="zelmar"
  >
    <svg viewBox="0 0 18 18">
      <path d="M1 8.2V9.8M5 6.2V11.8M9 4.15V13.85M13 6.2V11.8M17 8.2V9.8" />
    </svg>
  </span>
)
