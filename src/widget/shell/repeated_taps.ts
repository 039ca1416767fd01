/** The second press of a double tap comes so many milliseconds after the first at the latest. */
export const doubleTapTime = 400
/** And at most so far from it, in pixels of the screen. */
const doubleTapReach = 40

/**
 * Tells the second tap of a double tap whose first has opened or closed a screen: it was meant for what lay under the
 * finger then, and not for what has just arrived there.
 */
export class RepeatedTaps {
  #last = { routeId: NaN, x: NaN, y: NaN, time: NaN }

  isRepeated({ x, y, timeStamp: time }: PointerEvent, routeId: number): boolean {
    const last = this.#last
    const isInPlace = Math.hypot(x - last.x, y - last.y) < doubleTapReach
    if (routeId !== last.routeId && isInPlace && time - last.time < doubleTapTime) return true
    this.#last = { routeId, x, y, time }
    return false
  }
}
