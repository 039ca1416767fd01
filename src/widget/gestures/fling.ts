/** Faster than this, in units a millisecond, the direction decides and not how far something has come. */
const flingSpeed = 0.4
/** A finger that has rested for so many milliseconds flings nothing. */
const rest = 100

/** Watches a finger along one axis, in units, to tell whether it flings what it drags. */
export class Fling {
  #speed = 0

  constructor(
    private place: number,
    private time: number,
  ) {}

  move(place: number, time: number) {
    this.#speed = (place - this.place) / Math.max(1, time - this.time)
    Object.assign(this, { place, time })
  }

  /** Which way it flings when it is lifted now: 1 or -1, or 0 for a drag that comes to rest. */
  directionAt(time: number): number {
    return time - this.time < rest && Math.abs(this.#speed) > flingSpeed ? Math.sign(this.#speed) : 0
  }
}
