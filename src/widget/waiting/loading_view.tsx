import styles from './loading_view.module.css'

interface LoadingViewProps {
  color?: string
  dotSize?: number
  spacing?: number
}

/** Three dots, each enlarged in turn, where something loads. */
export const LoadingView = ({ color = 'currentColor', dotSize = 8, spacing = 5 }: LoadingViewProps) => (
  <span
    class={styles.dots}
    style={{ color, gap: `${spacing}px`, '--dot': `${dotSize}px` }}
    role="progressbar"
    aria-label="加载中"
  >
    <i />
    <i />
    <i />
  </span>
)

interface FlickrLoadingWidgetProps {
  size: number
  leftDotColor: string
  rightDotColor: string
}

/** Two dots that pass each other in turn. */
export const FlickrLoadingWidget = ({ size, leftDotColor, rightDotColor }: FlickrLoadingWidgetProps) => (
  <span class={styles.passing} style={{ '--dot': `${size / 2}px` }} role="progressbar" aria-label="加载中">
    <i style={{ background: leftDotColor }} />
    <i style={{ background: rightDotColor }} />
  </span>
)
