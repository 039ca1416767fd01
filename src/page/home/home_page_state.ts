import { CollectionCache } from '../../cache/collection_cache'
import { ChatGroupRemarkCache } from '../../cache/chat_group_remark_cache'
import { GroupCache } from '../../cache/group_cache'
import { LikeCache } from '../../cache/like_cache'
import { SessionCache } from '../../cache/session_cache'
import { UserCache } from '../../cache/user_cache'
import { UserRemarkCache } from '../../cache/user_remark_cache'
import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent, ExceptionEvent, HomePageChangeEvent } from '../../eventbus/events'
import { forwardAudioEvents } from '../../manager/audio_events'
import { ExceptionManager, fireException } from '../../manager/exception_manager'
import { NotificationManager, NotificationMode } from '../../manager/notification_manager'
import { mqttClient } from '../../manager/push_client'
import { account } from '../../model/account'
import { type AppLifecycleState, PageType } from '../../model/enum/app_state'
import { isInFront, listenToLifecycle } from '../../utils/lifecycle'
import { PrefsAISpeakerSetting } from '../../utils/prefs_ai_speaker_setting'
import { PrefsChatSetting } from '../../utils/prefs_chat_setting'
import { PrefsMediaSetting } from '../../utils/prefs_media_setting'
import { PrefsMessageSetting } from '../../utils/prefs_message_setting'
import { PrefsPlayerSetting } from '../../utils/prefs_tts_setting'
import { lightMode } from '../../utils/system_bars'
import { appNavigator } from '../../widget/navigator'
import { PageState, state } from '../../widget/page_state'
import { openTab, type TabScreen } from './home_tabs'

/** What the server keeps for the user, fetched one after another. */
const synchronisations = [
  () => PrefsAISpeakerSetting.syncAISpeakerSetting(),
  () => PrefsMessageSetting.syncMessageSetting(),
  () => LikeCache.syncLikes(),
  () => UserRemarkCache.syncFriendRemarks(),
  () => UserCache.syncFriends(),
  () => PrefsChatSetting.syncChatSetting(),
  () => PrefsMediaSetting.syncMediaSetting(),
  () => PrefsPlayerSetting.syncTtsSetting(),
  () => GroupCache.syncGroups(),
  () => CollectionCache.syncCollections(),
  () => ChatGroupRemarkCache.syncChatGroupRemarks(),
  () => SessionCache.followGroups(),
]

/** Lies below every screen of a signed-in user, and follows for them what happens around the app. */
export class HomePageState extends PageState<{ pageType?: PageType } | void> {
  @state accessor currentPageType = PageType.Chat
  /** Those that have been shown; they stay alive. */
  readonly tabs = new Map<PageType, TabScreen>()

  override initState() {
    this.#recordAsCurrent()
    // The user may have left the app, or returned, while nobody was signed in.
    chooseNotificationMode()
    this.endWith(listenToLifecycle(lifecycle => this.didChangeAppLifecycleState(lifecycle)))
    this.scrollToPage(this.args?.pageType ?? PageType.Chat)
    // Once the screen can be seen.
    setTimeout(() => void (this.mounted && this.#initData()))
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
  }

  /** Shows a tab. Doing it again tells the tab's screen, which may want to refresh. */
  scrollToPage(pageType: PageType) {
    lightMode()
    this.currentPageType = pageType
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

  async #openTab(pageType: PageType) {
    if (this.tabs.has(pageType)) return
    const tab = await openTab(pageType)
    if (!this.mounted || this.tabs.has(pageType)) return tab.state.end()
    this.tabs.set(pageType, tab)
    this.redraw()
  }

  async #initData() {
    this.listen(ExceptionEvent, ({ content }) => void ExceptionManager.uploadException(content))
    forwardAudioEvents()
    // Listening tells the present state at once, which connects: the old connection ends before that.
    mqttClient.disconnect(true)
    this.endWith(phone().connectivity.listen(isOnline => isOnline && mqttClient.checkConnect()))
    if (account.loginUser?.isProfileEmpty) void appNavigator.push('/editProfile')
    NotificationManager.init()
    void ExceptionManager.uploadRecentException()
    await this.#synchronise()
  }

  /** One that fails holds up none of the others. */
  async #synchronise() {
    const isSameAccount = account.watch()
    for (const synchronise of synchronisations) {
      if (!isSameAccount() || !this.mounted) return
      await synchronise().catch(fireException)
    }
  }
}

function chooseNotificationMode() {
  NotificationManager.notificationType = isInFront() ? NotificationMode.Inner : NotificationMode.System
}
