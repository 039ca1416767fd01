import { Component } from 'preact'
import styles from './custom_icon.module.css'
import type { IconType } from './icon_type'

export interface Paints {
  iconColor: string
  /** The second and third colours; most icons use neither. */
  color2?: string
  color3?: string
  strokeWidth: number
}

let drawings = 0

/** An icon in a square of `iconWidth`. Some icons reach out of it; nothing is clipped. */
export class CustomIcon extends Component<Paints & { iconType: IconType; iconWidth: number }> {
  readonly id = `icon${++drawings}`

  override render() {
    const { iconType: paint, iconWidth, iconColor, color2, color3, strokeWidth } = this.props
    return (
      <svg
        class={styles.icon}
        width={iconWidth}
        height={iconWidth}
        viewBox="0 0 1 1"
        stroke={iconColor}
        stroke-width={strokeWidth / iconWidth}
        aria-hidden="true"
      >
        {paint({
          iconColor,
          color2: color2 ?? 'transparent',
          color3: color3 ?? 'transparent',
          strokeWidth: strokeWidth / iconWidth,
          unit: 1 / iconWidth,
          id: this.id,
        })}
      </svg>
    )
  }
}
