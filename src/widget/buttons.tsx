import styles from './buttons.module.css'
import { Glyph } from './icons/glyph'
import { Spinner } from './waiting/spinner'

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

interface LoadingButtonProps {
  /** Its owner switches this on before the request and off after it; meanwhile taps do nothing. */
  isLoading: boolean
  onTap: () => void
}

interface RippleLoadingButtonProps extends LoadingButtonProps {
  text: string
  /** Without them it is as large as a screen's main button. */
  width?: number
  height?: number
}

/** A black pill whose label turns into a spinner while its action runs. */
export const RippleLoadingButton = ({ text, width, height, isLoading, onTap }: RippleLoadingButtonProps) => (
  <button
    class={styles.wide}
    style={{ width: width && `${width}px`, height: height && `${height}px` }}
    aria-label={text}
    aria-busy={isLoading}
    disabled={isLoading}
    onClick={onTap}
  >
    {isLoading ? <Spinner size={16} color="#fff" track="var(--text-hint)" /> : text}
  </button>
)

interface GradientLoadingButtonProps extends LoadingButtonProps {
  enabled?: boolean
  /** What a screen reader says. */
  label?: string
}

/** The round button with an arrow that leads on to the next step. */
export const GradientLoadingButton = ({
  isLoading,
  enabled = true,
  label = '继续',
  onTap,
}: GradientLoadingButtonProps) => (
  <button
    class={styles.round}
    data-enabled={enabled}
    aria-label={label}
    aria-busy={isLoading}
    disabled={isLoading || !enabled}
    onClick={onTap}
  >
    {isLoading ? (
      <Spinner size={16} color="#fff" track="#ffffff80" />
    ) : (
      <Glyph name="arrowForward" size={20} color="#fff" />
    )}
  </button>
)
