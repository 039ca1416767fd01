/** Offsets are fractions under the root's zoom: so many units beside an item count as on it. */
export const tolerance = 1

/** The item at which a freely scrolled strip comes to rest: the next one in the direction in which it moved. */
export const restingIndex = (offset: number, step: number, isForward: boolean) =>
  Math.max(0, isForward ? Math.ceil((offset - tolerance) / step) : Math.floor((offset + tolerance) / step))
