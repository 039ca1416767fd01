import { useLayoutEffect, useRef } from 'preact/hooks'
import type { EmbeddedView } from './embedded_view'

/** The place of a view that the phone draws. It fills what it stands in. */
export function PlatformView({ view }: { view: EmbeddedView }) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => view.show(place.current!), [view])
  return <div ref={place} style={{ position: 'relative', width: '100%', height: '100%' }} />
}
