import styles from '../buttons.module.css'
import { Glyph } from '../icons/glyph'
import { Spinner } from './spinner'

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
