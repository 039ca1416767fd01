import { onTestFinished } from 'vitest'
import type { AnyPageState } from '../navigation/page_state'

/** For tests: begins a screen's life, which ends with the test. */
export function startScreen<State extends AnyPageState>(
  state: State,
  args: State['args'],
  pop?: (result?: unknown) => void,
): State {
  onTestFinished(() => state.end())
  return state.start(args, pop)
}
