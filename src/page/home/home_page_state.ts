import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import {
  AppLifecycleStateChangeEvent,
  ConversationsShownEvent,
  ExceptionEvent,
  HomePageChangeEvent,
} from '../../eventbus/events'
import { forwardAudioEvents } from '../../manager/sound/audio_events'
import { ExceptionManager } from '../../manager/account/exception_manager'
import { NotificationManager, NotificationMode } from '../../manager/messages/notification_manager'
import { mqttClient } from '../../manager/messages/push_client'
import { silence } from '../../manager/sound/silence'
import { account } from '../../model/account'
import { type AppLifecycleState, PageType } from '../../model/enum/app_state'
import { whenOnlineAgain } from '../../answers/when_online'
import { isInFront, listenToLifecycle } from '../../utils/lifecycle'
import { drawingTime } from '../../utils/pause'
import { lightMode } from '../../utils/system_bars'
import { appNavigator, loadScreen } from '../../navigation/navigator'
import { type AnyPageState, type Page, PageState } from '../../navigation/page_state'
import { messages } from '../../widget/messages/messages'
import { homeTabs } from './home_tabs'

export interface OpenTab {
  page: Page
  state: AnyPageState
}

/** How long the rest of a start waits for the conversations, which may fail to come. In milliseconds. */
const longestReading = 1500

/** Lies below every screen of a signed-in user, and follows for them what happens around the app. */
export class HomePageState extends PageState<{ pageType?: PageType } | void> {
  currentPageType = PageType.Chat
  /** Those that have been shown; they stay alive. */
  readonly tabs = new Map<PageType, OpenTab>()

  readonly #openWhenOnline = whenOnlineAgain(() => this.#openTab(this.currentPageType, { isRepeat: true }))
  readonly #askWhenOnline = whenOnlineAgain(() => this.#askForProfile())
  readonly #synchroniseWhenOnline = whenOnlineAgain(() => this.#synchronise())

  override initState() {
    this.#recordAsCurrent()
    // The user may have left the app, or returned, while nobody was signed in.
    chooseNotificationMode()
    this.endWith(listenToLifecycle(lifecycle => this.didChangeAppLifecycleState(lifecycle)))
    const pageType = this.args?.pageType ?? PageType.Chat
    this.scrollToPage(pageType)
    const shown = new Promise<void>(resolve => {
      this.listen(ConversationsShownEvent, () => resolve())
      this.setTimer(pageType === PageType.Chat ? longestReading : drawingTime, resolve)
    })
    void shown.then(() => void (this.mounted && this.#initData()))
  }

  override didPushNext() {
    NotificationManager.currentRouteSettings = undefined
    for (const tab of this.tabs.values()) tab.state.didPushNext()
  }

  override didPopNext() {
    this.#recordAsCurrent()
    for (const tab of this.tabs.values()) tab.state.didPopNext()
  }

  override dispose() {
    for (const tab of this.tabs.values()) tab.state.end()
    messages.hideBanner()
    // Whoever signs in next isn't to read them. After a post was published, home opens anew for the same user.
    if (!account.loginUser) NotificationManager.cancelAll()
  }

  /** Shows a tab. Doing it again tells the tab's screen, which may want to refresh. */
  scrollToPage(pageType: PageType) {
    appNavigator.callOff()
    lightMode()
    if (pageType !== this.currentPageType) silence()
    this.currentPageType = pageType
    this.redraw()
    void this.#openTab(pageType)
    eventBus.fire(new HomePageChangeEvent(pageType))
  }

  didChangeAppLifecycleState(lifecycle: AppLifecycleState) {
    eventBus.fire(new AppLifecycleStateChangeEvent(lifecycle))
    chooseNotificationMode()
    if (lifecycle !== 'resumed') return
    NotificationManager.cancelAll()
    mqttClient.checkConnect()
  }

  #recordAsCurrent() {
    NotificationManager.currentRouteSettings = { name: '/home', args: this.args }
  }

  async #openTab(pageType: PageType, { isRepeat = false } = {}) {
    if (this.tabs.has(pageType)) return
    const tab = await loadScreen(homeTabs[pageType].load, isRepeat)
    if (!tab) return this.#openWhenOnline()
    if (!this.mounted || this.tabs.has(pageType)) return
    const { page, args } = tab
    const isShown = () => this.isInFront && this.currentPageType === pageType
    this.tabs.set(pageType, { page, state: new page.State().start(args, undefined, isShown) })
    this.redraw()
  }

  /** Fetched first: a tap on something else would call off what is still on its way. */
  async #askForProfile() {
    if (!account.loginUser?.isProfileEmpty) return
    await appNavigator.prefetch('/editProfile')
    if (!this.mounted) return
    if (!(await appNavigator.pushUntilClosed('/editProfile'))) this.#askWhenOnline()
  }

  async #initData() {
    this.listen(ExceptionEvent, ({ content }) => void ExceptionManager.uploadException(content))
    forwardAudioEvents()
    // Listening tells the present state at once, which connects: the old connection ends before that.
    mqttClient.disconnect(true)
    this.endWith(phone().connectivity.listen(isOnline => isOnline && mqttClient.checkConnect()))
    void this.#askForProfile()
    // Out of sight, too: it counts what is unread, and announces what comes.
    void this.#openTab(PageType.Chat)
    // The phone asks at the next tap. Before he has a profile the user has no reason to say yes; home then opens anew.
    if (!account.loginUser?.isProfileEmpty) NotificationManager.init()
    void ExceptionManager.uploadRecentException()
    await this.#synchronise()
  }

  async #synchronise() {
    const service = await loadScreen(() => import('../../manager/account/synchronise'), true)
    if (!service) return this.#synchroniseWhenOnline()
    await service.synchronise(() => this.mounted)
  }
}

function chooseNotificationMode() {
  NotificationManager.notificationType = isInFront() ? NotificationMode.Inner : NotificationMode.System
}
