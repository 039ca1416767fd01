import { PreferenceData } from './preferences'

let timer: ReturnType<typeof setTimeout> | undefined

/** After so many milliseconds, whatever is on screen then. Of several such wishes the last one counts. */
export function askForReviewIn(delay: number) {
  clearTimeout(timer)
  timer = setTimeout(() => void PreferenceData.checkShouldShowInAppReview(), delay)
}
