import { FilterType } from '../../../model/enum/editor'
import { restingIndex } from '../../../widget/lists/resting_index'

/** In units: a picture and the gap after it. Filter i stands in the middle at offset i × `reelStep`. */
export const reelStep = 60 + 7

/** The filter on which a reel comes to rest: the next one in the direction in which it was moving. */
export function settledFilter(offset: number, isForward: boolean): FilterType {
  return Math.min(restingIndex(offset, reelStep, isForward), FilterType.BlackWhite2)
}
