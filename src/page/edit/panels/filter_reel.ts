import { FilterType } from '../../../model/enum/editor'
import { clamp } from '../../../model/numbers'

/** In units: a picture and the gap after it. Filter i stands in the middle at offset i × `reelStep`. */
export const reelStep = 60 + 7
/** Under the root's zoom an offset reads up to a unit off. */
const tolerance = 1

/** The filter on which a reel comes to rest: the next one in the direction in which it was moving. */
export function settledFilter(offset: number, isForward: boolean): FilterType {
  const index = isForward
    ? Math.ceil((offset - tolerance) / reelStep)
    : Math.floor((offset + tolerance) / reelStep)
  return clamp(index, FilterType.None, FilterType.BlackWhite2)
}
