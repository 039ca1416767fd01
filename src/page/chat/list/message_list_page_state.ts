import { NotificationCache } from '../../../cache/conversations/notification_cache'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  ChatEvent,
  ChatGroupRemarkSynchronizedEvent,
  ChatGroupUpdateEvent,
  ChatSettingSynchronizedEvent,
  ConversationsShownEvent,
  FriendModifyEvent,
  FriendRemarkSynchronizedEvent,
  FriendSynchronizedEvent,
  NewNotificationEvent,
  NewPushChatEvent,
  NewWithdrawChatEvent,
  UpdateUnreadMessageNumEvent,
  UpdateUserInfoEvent,
} from '../../../eventbus/events'
import { chatSwitches } from '../../../manager/settings/prefs_chat_setting'
import { account } from '../../../model/account'
import { ChatDataState } from '../../../model/chat_data'
import { NotificationSource } from '../../../model/enum/app_state'
import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { latestOnly } from '../../../utils/latest_only'
import { showToast } from '../../../utils/message'
import { drawingTime, pause } from '../../../utils/pause'
import { lightMode } from '../../../utils/system_bars'
import { BottomMenuAction, showBottomMenu } from '../../../widget/dialogs/bottom_menu'
import { isMuted, isNotificationRow, isPinned, ListRows, noNotifications } from './list_rows'

/** The store tells itself whose messages have changed. */
const newsEvents = [NewPushChatEvent, NewWithdrawChatEvent]
/** Any row can show the names, pictures and settings that these tell of. */
const eventsForAll = [
  FriendSynchronizedEvent,
  FriendModifyEvent,
  FriendRemarkSynchronizedEvent,
  ChatSettingSynchronizedEvent,
  ChatGroupRemarkSynchronizedEvent,
]

/** One message can fire several events. In milliseconds, as the next. */
const gatheringTime = 50
/** Between two drawings while much is to be read, which leaves the phone to that, and to the user. */
const restingTime = 250

const isConversation = ({ sessionType }: Session) =>
  sessionType === SessionType.User || sessionType === SessionType.Group

/** The conversations of the first tab. Its actions take a row and not its place, which any push may change. */
export class MessageListPageState extends PageState {
  @state accessor sessions: Session[] = []
  /** Once the first rows have been read, or can't be. The page is drawn with them, and not once before. */
  @state accessor isReady = false
  /** How often the user has come back. */
  visits = 0
  readonly #isAccount = account.watch()
  readonly #rows = new ListRows()
  #isCovered = false
  /** Something has been told that the list hasn't been read for. */
  #hasNews = false
  /** Or when the reading of news began: only that waits for more rows. Who returns later sees the first ones at once. */
  #drawnAt = 0

  override initState() {
    lightMode()
    this.endWith(this.#rows.end)
    for (const event of newsEvents) this.listen<object>(event, () => this.#refresh())
    // What has arrived counts from then on, however long it was on its way.
    this.listen(ChatEvent, ({ chatData: { state } }) => state !== ChatDataState.Sending && this.#refresh())
    for (const event of eventsForAll)
      this.listen<object>(event, () => {
        this.#rows.refreshAll()
        this.#refresh()
      })
    this.listen(NewNotificationEvent, () => {
      this.#rows.refreshNotifications()
      this.#refresh()
    })
    this.listen(ChatGroupUpdateEvent, ({ chatGroupId }) => {
      this.#rows.refreshConversation(chatGroupId)
      this.#refresh()
    })
    this.listen(UpdateUserInfoEvent, ({ user }) => {
      this.#rows.refreshPerson(user.id)
      this.#refresh()
    })
    void this.#loadData()
  }

  override didPushNext() {
    this.#isCovered = true
  }

  override didPopNext() {
    this.#isCovered = false
    this.visits++
    lightMode()
    this.#rows.refreshNotifications()
    void this.#loadData()
  }

  toChatPage(session: Session) {
    if (isConversation(session)) void appNavigator.push('/chat', { session })
    if (isNotificationRow(session))
      void appNavigator.push('/notificationList', { source: NotificationSource.All })
  }

  async onMarkAsUnread(session: Session) {
    const { sessionId } = session
    if (session.unreadMsgNum > 0) return
    if (isConversation(session)) await SessionCache.setSessionUnread(sessionId)
    else if (!isNotificationRow(session)) return
    else if (!sessionId) return showToast(noNotifications)
    else {
      await NotificationCache.setUnreadNotification(sessionId)
      this.#rows.refreshNotifications()
    }
    await this.#loadData()
  }

  async showSettings(session: Session) {
    const menu = this.#menuOf(session)
    const action = await showBottomMenu([...menu.keys()])
    if (action && this.#isAlive) await menu.get(action)!()
  }

  async setSessionTop({ sessionId }: Session, top: boolean) {
    await chatSwitches.top.change(top, sessionId)
  }

  async setSessionDoNotDisturb({ sessionId }: Session, doNotDisturb: boolean) {
    await chatSwitches.doNotDisturb.change(doNotDisturb, sessionId)
  }

  /** The messages stay, and the next one brings the row back. */
  async onHide({ sessionId }: Session) {
    this.#takeOut(sessionId)
    await SessionCache.deleteSession(sessionId)
    await this.#loadData()
  }

  async onDelete(session: Session) {
    if (isNotificationRow(session)) {
      await NotificationCache.dropTableIfExists()
      this.#rows.refreshNotifications()
    } else {
      this.#takeOut(session.sessionId)
      await SessionCache.deleteSessionAndAllChats(session.sessionId)
    }
    await this.#loadData()
  }

  /** What a row's sheet offers, in its order. A row of an unknown kind can only be got rid of. */
  #menuOf(session: Session): Map<BottomMenuAction, () => Promise<void>> {
    const Action = BottomMenuAction
    const hide = () => this.onHide(session)
    const erase = () => this.onDelete(session)
    if (isNotificationRow(session)) return new Map([[Action.DeleteNotification, erase]])
    if (!isConversation(session)) return new Map([[Action.HideSession, hide]])
    const [top, mute] = [!isPinned(session), !isMuted(session)]
    return new Map([
      [top ? Action.TopSession : Action.CancelTopSession, () => this.setSessionTop(session, top)],
      [Action.HideSession, hide],
      [
        mute ? Action.DoNotDisturbSession : Action.CancelDoNotDisturbSession,
        () => this.setSessionDoNotDisturb(session, mute),
      ],
      [Action.DeleteSession, erase],
    ])
  }

  /** The stores close at sign-out, a moment before the home screen goes. */
  get #isAlive() {
    return this.mounted && this.#isAccount()
  }

  #refresh() {
    this.#hasNews = true
    void this.#loadNews()
  }

  /** Nobody sees a covered list: it would only hold up the open conversation, which hears the same pushes. */
  readonly #loadNews = latestOnly(async () => {
    if (this.#isCovered) return
    await pause(gatheringTime)
    if (this.#isCovered || !this.#hasNews) return
    this.#hasNews = false
    this.#drawnAt = performance.now()
    await this.#loadData()
    await pause(restingTime)
  })

  readonly #loadData = latestOnly(async () => {
    try {
      if (this.#isAlive) await (this.isReady ? this.#showChanges() : this.#showFirstRows())
    } catch (error) {
      if (this.#isAlive) throw error
    }
  })

  async #showFirstRows() {
    try {
      const sessions = await this.#rows.read()
      if (!this.#isAlive) return
      this.sessions = sessions
    } finally {
      this.isReady = true
    }
    // A start needn't wait for the rows below the screen.
    await pause(drawingTime)
    eventBus.fire(new ConversationsShownEvent())
    // The badge may have counted before the list could hear of a message.
    this.#recount()
    this.#drawnAt = performance.now()
    if (this.#hasMore) await this.#showChanges()
  }

  /** Reads all that has changed, a portion at a time, and draws it now and then. */
  async #showChanges() {
    do {
      const shown = this.sessions
      const sessions = await this.#rows.read()
      if (!this.#isAlive) return
      if (!this.#rows.isUpToDate && performance.now() - this.#drawnAt < restingTime) continue
      this.#recount()
      // The badge is drawn in one frame with the rows, and a tap is heard before.
      await pause(0)
      if (!this.#isAlive) return
      // A row was hidden meanwhile: it would come back until the next reading, which follows.
      if (this.sessions !== shown) continue
      this.sessions = sessions
      this.#drawnAt = performance.now()
    } while (this.#hasMore)
  }

  get #hasMore() {
    return !this.#rows.isUpToDate && this.#isAlive && !this.#isCovered
  }

  #takeOut(sessionId: string) {
    this.sessions = this.sessions.filter(row => row.sessionId !== sessionId)
  }

  #recount() {
    eventBus.fire(new UpdateUnreadMessageNumEvent())
  }
}
