import type { ComponentChildren } from 'preact'
import { useMemo } from 'preact/hooks'
import { encodeQR } from 'qr'
import { LoadingView } from './waiting/loading_view'
import styles from './qr_code.module.css'

interface QrCodeProps {
  /** Empty until the server has issued it; dots wait for it meanwhile. */
  text: string
  /** The side of the white square, in units. */
  size: number
  /** Lies on the middle of the code, at most a quarter as wide as it. It stands over the dots before that. */
  children?: ComponentChildren
}

/** A text as a code that the scanner reads. */
export function QrCode({ text, size, children }: QrCodeProps) {
  return (
    <div class={styles.square} style={{ width: `${size}px`, height: `${size}px` }}>
      {text ? (
        <>
          <Modules text={text} isCovered={Boolean(children)} />
          {children}
        </>
      ) : (
        <div class={styles.waiting}>
          {children}
          <LoadingView color="var(--text-faint)" />
        </div>
      )}
    </div>
  )
}

function Modules({ text, isCovered }: { text: string; isCovered: boolean }) {
  const { side, path } = useMemo(() => {
    // The lowest level of correction doesn't make up for what a picture hides.
    const rows = encodeQR(text, 'raw', { ecc: isCovered ? 'medium' : 'low', border: 1 })
    const squares = rows.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')))
    return { side: rows.length - 2, path: squares.join('') }
  }, [text, isCovered])
  // The encoder insists on a border of whole modules. The square's own padding takes its place.
  return (
    <svg viewBox={`1 1 ${side} ${side}`} shape-rendering="crispEdges" role="img" aria-label="二维码">
      <path d={path} />
    </svg>
  )
}
