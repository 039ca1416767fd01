import { useLayoutEffect, useRef } from 'preact/hooks'
import { useRedraw } from '../use_event'
import type { Player } from './player'

/** Draws the component again only when what `read` gives has changed: a tick draws one item, not all. */
export function usePlayer<Value>(player: Player, read: () => Value): Value {
  const redraw = useRedraw()
  const value = read()
  const drawn = useRef({ read, value })
  drawn.current = { read, value }
  useLayoutEffect(
    () => player.watch(() => drawn.current.read() !== drawn.current.value && redraw()),
    [player],
  )
  return value
}
