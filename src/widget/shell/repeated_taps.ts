/** The second press of a double tap comes so many milliseconds after the first at the latest. */
export const doubleTapTime = 400
/** And at most so far from it, in pixels of the screen. */
const doubleTapReach = 40

/**
 * Tells a tap that was meant for what lay under the finger before a screen opened or closed, and not for what has just
 * arrived there: the second one of a double tap, and an impatient one while the page was too busy to draw the change.
 */
export class RepeatedTaps {
  #last = { routeId: NaN, x: NaN, y: NaN, time: NaN }
  /** When the screen in front was drawn. */
  #seenAt = 0

  /** Another screen is in front. It can be seen after the next frame. */
  screenChanged() {
    const note = () => void (this.#seenAt = performance.now())
    note()
    requestAnimationFrame(() => setTimeout(note))
  }

  isRepeated({ x, y, timeStamp: time }: PointerEvent, routeId: number): boolean {
    const last = this.#last
    const isInPlace = Math.hypot(x - last.x, y - last.y) < doubleTapReach
    const isDouble = routeId !== last.routeId && isInPlace && time - last.time < doubleTapTime
    if (isDouble || time < this.#seenAt) return true
    this.#last = { routeId, x, y, time }
    return false
  }
}
