import { ChatCache } from '../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../cache/groups/chat_group_cache'
import { groupEdits, lookUpGroup } from '../../cache/groups/chat_group_check'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { SessionCache } from '../../cache/conversations/session_cache'
import { UserCache } from '../../cache/people/user_cache'
import { ossEvent } from '../../channel/oss_plugin'
import { eventBus } from '../../eventbus/event_bus'
import {
  AppLifecycleStateChangeEvent,
  ChatEvent,
  ChatGroupUpdateEvent,
  ChatPlayerLeftEvent,
  ChatSettingSynchronizedEvent,
  DeleteAllChatsEvent,
  NewPushChatEvent,
  UpdateUserInfoEvent,
} from '../../eventbus/events'
import { NotificationManager } from '../../manager/messages/notification_manager'
import { addAIAudioChat, addTextChat } from '../../manager/messages/send_chat'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { account } from '../../model/account'
import { type ChatData, ChatDataState } from '../../model/chat_data'
import type { ChatGroup } from '../../model/chat_group'
import { SessionType } from '../../model/enum/enums'
import type { JsonMap } from '../../model/json'
import type { Session } from '../../model/session'
import { SimpleUser, type User } from '../../model/user'
import type { Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { PageState } from '../../navigation/page_state'
import { latestOnly } from '../../utils/latest_only'
import { isInFront } from '../../utils/lifecycle'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { lightMode } from '../../utils/system_bars'
import { mayUsePhotos } from '../../widget/pictures/photo_openers'
import { type Composer, composerOf } from './composer_of'
import { Selection } from './selection'
import { pickAndSend } from './send_picked'
import type { ListControl } from './timeline/chat_scroller'
import { ConversationTimeline } from './timeline/conversation_timeline'
import { TopicMode } from './topic_mode'
import { UnreadTips } from './unread_tips'

/** By the type of an upload's report, where a row keeps it. */
const progressFields = new Map<unknown, Extract<keyof ChatData, `${string}Progress`>>([
  ['imageUpload', 'imageUploadProgress'],
  ['videoProcess', 'videoProcessProgress'],
  ['videoUpload', 'videoUploadProgress'],
])

export type BottomBar = 'delete' | Composer

/** One open conversation. */
export class ChatPageState extends PageState<{ session: Session }> {
  timeline!: ConversationTimeline
  topicMode!: TopicMode
  readonly tips: UnreadTips = new UnreadTips(this)
  readonly selection = new Selection(() => this.redraw())
  /** Set by the view. */
  list: ListControl<ChatData> | null = null
  #isCovered = false
  #groupLooks = ''
  #wasMember = false

  get session(): Session {
    return this.args.session
  }

  get bottomBar(): BottomBar {
    return this.selection.isMultiple ? 'delete' : composerOf(this.session)
  }

  override initState() {
    const { sessionId, chatGroup } = this.session
    this.#groupLooks = chatGroup ? looksOf(chatGroup) : ''
    this.#wasMember = this.session.isChatGroupMember
    this.timeline = new ConversationTimeline(this, sessionId)
    this.topicMode = new TopicMode(this, this.session)
    this.endWith(ossEvent.listen(report => this.#showProgress(report)))
    this.listen(NewPushChatEvent, () => void this.#loadNewData())
    this.listen(ChatEvent, ({ chatData }) => {
      const { chat, state } = chatData
      if (chat?.getSessionId() !== sessionId) return
      // Another screen may be sending it. How far it has come is told in the same way.
      if (state !== ChatDataState.Sending || !this.timeline.find(chat.id))
        void this.#loadNewData(state === ChatDataState.Sent ? (chatData as ChatRow) : undefined)
    })
    this.listen(
      DeleteAllChatsEvent,
      () => void this.timeline.dropCleared().then(isGone => this.tips.drop(isGone)),
    )
    this.listen(ChatGroupUpdateEvent, ({ chatGroupId }) => {
      if (chatGroupId === sessionId) void this.#updateChatGroup()
    })
    this.listen(ChatSettingSynchronizedEvent, () => void this.#updateChatGroup())
    this.endWith(groupEdits.watch(() => void this.#updateChatGroup()))
    this.listen(ChatPlayerLeftEvent, ({ sessionId: played, first, next }) => {
      if (played === sessionId) this.tips.followPlayer(first as ChatRow, next as ChatRow | undefined)
    })
    this.listen(UpdateUserInfoEvent, ({ user }) => this.#updateUser(user))
    this.listen(AppLifecycleStateChangeEvent, ({ state }) => {
      if (state === 'resumed' && !this.#isCovered) this.tips.followView()
    })
    this.#comeToFront()
    void this.#initData()
  }

  override didPushNext() {
    this.#isCovered = true
    NotificationManager.currentRouteSettings = undefined
  }

  override didPopNext() {
    this.#comeToFront()
    // The settings may have changed what people are called.
    this.redraw()
    this.tips.followView()
    void this.tips.recount()
    void this.#updateChatGroup()
  }

  override onBack(): boolean {
    if (!this.selection.isMultiple) return true
    this.selection.end()
    return false
  }

  override dispose() {
    AudioPlayerManager.stop()
  }

  sendText(text: string) {
    return addTextChat(this.session, text, this.#showOwn)
  }

  sendVoice(voice: Voice) {
    return addAIAudioChat(this.session, voice, this.#showOwn)
  }

  async toPhotoSelector() {
    if ((await mayUsePhotos()) && this.isInFront) pickAndSend(this, '/chat', this.#showOwn)
  }

  async toSettings() {
    const { session } = this
    const isFriend = session.sessionType !== SessionType.User || (await UserCache.isFriend(session.sessionId))
    if (this.isInFront) void appNavigator.push('/chatSetting', { session, isFriend })
  }

  /** Plays the conversation from the first message that is new to the user, or else from its last one. */
  toPlayer() {
    if (this.selection.isMultiple) return
    const first = this.tips.firstUnreadChat
    const chatData = first ? (this.timeline.find(first.chat.id) ?? first) : this.timeline.messages.at(-1)
    if (!chatData) return showErrorSnackBar('没有聊天记录，对话无法播放')
    this.tips.unreadAboveCount = 0
    void appNavigator.push('/chatPlayer', { session: this.session, chatData })
  }

  /** From this phone only. */
  async deleteChats(chatIds: string[]) {
    const { sessionId, sessionType } = this.session
    const isCurrent = account.watch()
    await ChatCache.deleteChats(sessionId, chatIds)
    this.timeline.remove(chatIds)
    this.tips.drop(({ chat }) => chatIds.includes(chat.id))
    if (isCurrent()) await SessionCache.insertOrUpdateSession(sessionId, sessionType)
  }

  async deleteSelectedChats() {
    const { chatIds } = this.selection
    if (!chatIds.length) return showToast('请选择需要删除的消息')
    await this.deleteChats(chatIds)
    this.selection.end()
  }

  #comeToFront() {
    this.#isCovered = false
    lightMode()
    NotificationManager.currentRouteSettings = { name: '/chat', args: this.args }
  }

  async #initData() {
    await this.tips.open()
    if (!this.mounted) return
    void appNavigator.prefetch('/chatPlayer')
    AudioPlayerManager.prepare()
    const { sessionId, chatGroup, isChatGroupAlive, isChatGroupMember } = this.session
    // Earlier versions could miss that somebody had been taken back.
    if (chatGroup && isChatGroupAlive && !isChatGroupMember) void lookUpGroup(sessionId)
    await Promise.all([this.#updateChatUser(), this.#updateChatGroup(), this.topicMode.check()])
  }

  readonly #showOwn = (row: ChatRow) => {
    this.timeline.addOwn(row)
    void this.list?.scrollToEnd()
  }

  /** A video is as old in the store as its writing: after a long upload, only `sent` tells that it belongs to the news. */
  async #loadNewData(sent?: ChatRow) {
    const { timeline } = this
    const wasAtEnd = timeline.isEndShown && (this.list?.isAtEnd ?? true)
    const stored = await timeline.loadArrivals()
    if (!this.mounted) return
    const isMissing = () => sent !== undefined && !timeline.find(sent.chat.id)
    // It may have been deleted while the event was on its way.
    const isStored = isMissing() && (await ChatCache.isChatExist(sent!.chat.id))
    const arrivals = isStored && isMissing() ? [...stored, ...timeline.takeArrivals([sent!])] : stored
    // A badge may have led away meanwhile.
    const isAtEnd = wasAtEnd && timeline.isEndShown
    this.tips.arrive(arrivals, isAtEnd && !this.#isCovered && isInFront())
    if (!arrivals.length) return
    if (isAtEnd && !this.tips.newChats.length) void this.list?.scrollToEnd()
    await this.#updateChatGroup()
  }

  /** Whoever opened the conversation may have read before what the friend is called now. */
  async #updateChatUser() {
    const { sessionId, sessionType, chatUser } = this.session
    if (sessionType !== SessionType.User) return
    const user = await UserCache.queryUser(sessionId)
    if (!user || !this.mounted) return
    if (user.name !== chatUser?.name || user.avatarThumbnail !== chatUser.avatarThumbnail)
      this.#updateUser(user)
  }

  readonly #updateChatGroup = latestOnly(async () => {
    const { session } = this
    if (session.sessionType !== SessionType.Group || !this.mounted) return
    const stored = await ChatGroupCache.queryById(session.sessionId)
    const group = stored && groupEdits.applyTo(stored, groupEdits.mark)
    // Every message of a group says that the group may have changed; few of them have changed it.
    const looks = group && looksOf(group)
    if (!looks || looks === this.#groupLooks) return
    this.#groupLooks = looks
    session.chatGroup = group
    // What began or ended while the user wasn't in the group was told to nobody here.
    if (group.isChatGroupMember && !this.#wasMember) void this.topicMode.askServer()
    this.#wasMember = group.isChatGroupMember
    for (const { chat } of this.timeline.allMessages) chat.chatGroup = group
    this.redraw()
  })

  #updateUser(user: User) {
    this.session.updateUser(SimpleUser.fromUser(user))
    this.redraw()
  }

  #showProgress({ chatId, type, progress }: JsonMap) {
    const row = this.timeline.find(String(chatId))
    const field = progressFields.get(type)
    if (!row || !field) return
    row[field] = Number(progress)
    eventBus.fire(new ChatEvent(row.chat.id, row))
  }
}

/** All of a group that the screen's drawing depends on. */
const looksOf = (group: ChatGroup) =>
  JSON.stringify([group.toJson(), group.headerMembers, account.hideNicknameIds.includes(group.id)])
