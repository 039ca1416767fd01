import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import type { HollowRows } from '../../../widget/lists/hollow_rows'

interface MessageRunProps {
  rows: HollowRows
  /** New messages come here. It is always drawn, and a screen reader reads it aloud as it grows. */
  isLast: boolean
  children: ComponentChildren
}

/**
 * While an answer grows, the browser goes through all that is laid out. So the messages far from the view only keep their
 * place; they live on, since a voice may be playing there.
 */
export function MessageRun({ rows, isLast, children }: MessageRunProps) {
  const run = useRef<HTMLDivElement>(null)
  const [height, setHeight] = useState<number>()
  useEffect(() => {
    if (isLast) return undefined
    const box = run.current!
    // What has the focus stays, or keys would no longer scroll the list.
    return rows.watch(box, far => setHeight(box.contains(document.activeElement) ? undefined : far))
  }, [rows, isLast])
  const isFar = !isLast && !!height
  return (
    <div
      ref={run}
      aria-live={isLast ? undefined : 'off'}
      style={isFar ? { height: `${height}px` } : undefined}
    >
      <div hidden={isFar}>{children}</div>
    </div>
  )
}
