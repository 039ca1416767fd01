interface ProgressRingProps {
  /** From 0 to 1. */
  value: number
  size: number
  strokeWidth: number
  /** What a screen reader says. */
  label: string
  color?: string
  track?: string
}

/** A ring that fills clockwise from its top. */
export function ProgressRing({
  value,
  size,
  strokeWidth,
  label,
  color = '#fff',
  track = 'none',
}: ProgressRingProps) {
  const middle = size / 2
  const circle = { cx: middle, cy: middle, r: middle - strokeWidth / 2, 'stroke-width': strokeWidth }
  return (
    <svg
      width={size}
      height={size}
      fill="none"
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(value * 100)}
    >
      <circle {...circle} stroke={track} />
      <circle
        {...circle}
        stroke={color}
        pathLength={1}
        stroke-dasharray={`${value} 1`}
        transform={`rotate(-90 ${middle} ${middle})`}
      />
    </svg>
  )
}
