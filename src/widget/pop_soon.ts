import type { AnyPageState } from '../navigation/page_state'

const cancelDelay = 100

/** For 取消: lets the pressed button be seen, and the keyboard go, before the screen leaves. */
export function popSoon(screen: AnyPageState) {
  screen.setTimer(cancelDelay, () => screen.pop())
}
