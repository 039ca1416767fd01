import type { ComponentType } from 'preact'
import { appNavigator } from '../src/navigation/navigator'
import { page, PageState } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import { routes } from '../src/page/routes'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/shell/navigator_view'
import { Phone } from './phone'
import styles from './phone.module.css'

/** Pickers and conversations find their way back by name: a stage has the home screen's. */
export const stageName = '/home'

class StageState extends PageState {}

export interface StageProps {
  /** For what ends with a screen, or asks whether it is still there. */
  screen: PageState
}

/** A gallery page above which the app's own screens, dialogs and messages open. */
export function stage(Content: ComponentType<StageProps>) {
  const Stage = page(StageState, ({ state }) => (
    <main class={styles.stage}>
      <Content screen={state} />
    </main>
  ))
  const row = { kind: routeKinds.instant, load: async () => Stage }
  appNavigator.install({ ...routes, [stageName]: row }, stageName)
  void appNavigator.pushAlone(stageName)
  return () => (
    <Phone>
      <NavigatorView navigator={appNavigator} />
      <MessageOverlay />
    </Phone>
  )
}
