import { asText, flag } from '../../model/json'

/** What every page of a list says about the next one. */
export const paging = {
  /** The cursor with which to ask for the next page. */
  lastScore: asText(),
  noMoreData: flag(),
}
