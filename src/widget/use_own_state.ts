import { useLayoutEffect, useMemo } from 'preact/hooks'
import type { AnyPageState } from '../navigation/page_state'
import { useRedraw } from './use_event'

/**
 * What a part of a screen knows and does, in a class as screens have it. It lives as long as the component, and is
 * made anew for another `key`.
 */
export function useOwnState<State extends AnyPageState>(
  StateClass: new () => State,
  args: State['args'],
  key?: unknown,
): State {
  const redraw = useRedraw()
  const state = useMemo(() => {
    const made = new StateClass()
    made.drawWith(redraw)
    return made.start(args)
  }, [key])
  Object.assign(state, { args })
  // A plain effect waits for the painting, and a component that has left by then would never end its state.
  useLayoutEffect(() => () => state.end(), [state])
  return state
}
