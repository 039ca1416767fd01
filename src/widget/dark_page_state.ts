import { appNavigator } from '../navigation/navigator'
import { PageState } from '../navigation/page_state'
import { darkMode, lightMode } from '../utils/system_bars'

/** A screen that is black to its edges: so is the phone's status bar while it is shown. */
export class DarkPageState<Args = void, Result = void> extends PageState<Args, Result> {
  override initState() {
    darkMode()
    this.endWith(lightMode)
  }

  override didPushNext() {
    // Above a sheet the dark one is still seen.
    if (!appNavigator.top?.kind.isSeeThrough) lightMode()
  }

  override didPopNext() {
    darkMode()
  }
}
