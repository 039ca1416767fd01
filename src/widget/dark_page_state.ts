import { PageState } from '../navigation/page_state'
import { darkMode, lightMode } from '../utils/system_bars'

/** A screen that is black to its edges: so is the phone's status bar while it is shown. */
export class DarkPageState<Args = void, Result = void> extends PageState<Args, Result> {
  override initState() {
    darkMode()
    this.endWith(lightMode)
  }

  override didPopNext() {
    darkMode()
  }
}
