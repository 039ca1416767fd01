import styles from './audio_icon_painter.module.css'

interface AudioIconPainterProps {
  color: string
  width: number
  height?: number
  /** The bars move. */
  isPlaying?: boolean
}

/** The mark of a voice: five bars. */
export const AudioIconPainter = ({ color, width, height = width, isPlaying }: AudioIconPainterProps) => (
  <svg
    class={styles.bars}
    data-playing={isPlaying}
    width={width}
    height={height}
    fill={color}
    aria-hidden="true"
  >
    {[0, 1, 2, 3, 4].map(index => (
      <rect key={index} x={`${(index * 200) / 9}%`} width={`${100 / 9}%`} rx={`${50 / 9}%`} />
    ))}
  </svg>
)
