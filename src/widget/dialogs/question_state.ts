import { stopwatch } from '../../model/time'
import { PageState, state } from '../../navigation/page_state'
import { runBusy } from '../../utils/run_busy'

/** In milliseconds. A dead network may take a minute or more to fail. */
const longestHold = 10_000

/**
 * A question that stays while what was confirmed is done: that can't be called off any more. When it takes long, the
 * phone's back button leaves it all the same, and the work goes on.
 */
export abstract class QuestionState<Args, Result = void> extends PageState<Args, Result> {
  @state accessor isBusy = false
  #age = stopwatch()

  override onBack() {
    return !this.isBusy || this.#age() > longestHold
  }

  protected run(work: () => Promise<unknown>) {
    return runBusy(this, 'isBusy', () => {
      this.#age = stopwatch()
      return work()
    })
  }
}
