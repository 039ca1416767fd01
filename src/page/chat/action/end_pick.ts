import { eventBus } from '../../../eventbus/event_bus'
import type { SelectedPicturesEvent, SelectedVideoEvent } from '../../../eventbus/events'
import { appNavigator } from '../../../navigation/navigator'
import type { RouteName } from '../../../navigation/route_types'

/** Returns to the screen that opened the picker, and tells it what was picked. */
export function endPick(fromRouteName: string, pick: SelectedPicturesEvent | SelectedVideoEvent) {
  appNavigator.popUntil(fromRouteName as RouteName)
  eventBus.fire(pick)
}
