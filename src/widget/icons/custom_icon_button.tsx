import { CustomIcon, type Paints } from './custom_icon'
import styles from './custom_icon.module.css'
import type { IconType } from './icon_type'

interface CustomIconButtonProps extends Paints {
  iconType: IconType
  size: number
  /** What a screen reader says. */
  label: string
  /** Without it the button is disabled. */
  onPressed?: () => void
  /** Laid over the button while it is pressed, hovered or focused. */
  overlayColor?: string
}

/** A round, borderless button. Its face is drawn in the icon colour alone, whatever other colours it is given. */
export const CustomIconButton = (props: CustomIconButtonProps) => (
  <button
    type="button"
    class={styles.button}
    style={{
      width: `${props.size}px`,
      height: `${props.size}px`,
      '--overlay': props.overlayColor,
    }}
    aria-label={props.label}
    disabled={!props.onPressed}
    onClick={props.onPressed}
  >
    <CustomIcon
      iconType={props.iconType}
      iconWidth={0.4 * props.size}
      iconColor={props.iconColor}
      strokeWidth={props.strokeWidth}
    />
  </button>
)
