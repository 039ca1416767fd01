import styles from './buttons.module.css'

interface RippleButtonProps {
  width: number
  height: number
  buttonText: string
  onTap: () => void
  fontSize?: number
  /** Fills the button, and outlines it. */
  borderColor?: string
  splashColor?: string
}

/** A small dark pill with a text. */
export const RippleButton = ({
  width,
  height,
  buttonText,
  onTap,
  fontSize = 14,
  borderColor = '#000',
  splashColor = '#fff3',
}: RippleButtonProps) => (
  <button
    class={styles.ripple}
    style={{
      width: `${width}px`,
      height: `${height}px`,
      fontSize: `${fontSize}px`,
      backgroundColor: borderColor,
      '--splash': splashColor,
    }}
    onClick={onTap}
  >
    {buttonText}
  </button>
)
