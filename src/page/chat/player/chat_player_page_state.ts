import { ChatCache } from '../../../cache/conversations/chat_cache'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  ChatEvent,
  ChatPlayerLeftEvent,
  NewPushChatEvent,
  NewWithdrawChatEvent,
} from '../../../eventbus/events'
import { addAIAudioChat } from '../../../manager/messages/send_chat'
import { type ChatData, ChatDataState } from '../../../model/chat_data'
import { ChatType } from '../../../model/enum/chat_type'
import type { Session } from '../../../model/session'
import type { Voice } from '../../../model/voice'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import { pause } from '../../../utils/pause'
import { DarkPageState } from '../../../widget/dark_page_state'
import { mayUsePhotos } from '../../../widget/pictures/photo_openers'
import { Player, slideTime, type Direction } from '../../../widget/player/player'
import { showSendAudioDialog } from '../../../widget/player/send_audio_dialog'
import { composerOf } from '../composer_of'
import { pickAndSend } from '../send_picked'
import { hearSenders } from '../timeline/row_changes'
import { followChatGroup } from '../setting/group_changes'
import { TopicMode } from '../topic_mode'
import { type ChatsGroupData, groupOf, keyOf, runFrom } from './play_groups'
import { pageSize, RowWindow } from './row_window'

/** A conversation played hands-free, from one of its messages on. Groups are made only as they are reached. */
export class ChatPlayerPageState extends DarkPageState<{ session: Session; chatData: ChatData }> {
  player!: Player<ChatsGroupData>
  topicMode!: TopicMode
  @state accessor unreadCount = 0
  #window!: RowWindow

  get session(): Session {
    return this.args.session
  }

  /** The answers that can be given here are those of an ordinary conversation. */
  get takesAnswers(): boolean {
    return composerOf(this.session) === 'actions'
  }

  /** The first message of the group on screen. */
  get firstRow(): ChatRow {
    return this.player.group?.chats[0] ?? (this.args.chatData as ChatRow)
  }

  /** A late reply opens nothing over a player that is sliding away. */
  override get isInFront(): boolean {
    return super.isInFront && !this.player.isClosing
  }

  override initState() {
    super.initState()
    this.#window = new RowWindow(this.session.sessionId)
    this.topicMode = new TopicMode(this, this.session)
    this.player = new Player(this, {
      neighbour: (group, step) => this.#neighbour(group, step),
      load: (group, step) => this.#loadBeyond(group, step),
      didEnter: group => void this.#markRead(group),
    })
    followChatGroup(this, this.session)
    // What is being told goes on as it began.
    hearSenders(this, () => this.#window.rows)
    this.listen(NewPushChatEvent, () => void this.#loadNews())
    this.listen(NewWithdrawChatEvent, ({ chatIds }) => void this.#recall(chatIds))
    this.listen(ChatEvent, ({ chatId, chatData }) => void this.#swap(chatId, chatData as ChatRow))
    void this.#initData()
  }

  override dispose() {
    eventBus.fire(new ChatPlayerLeftEvent(this.session.sessionId, this.args.chatData, this.#nextRow))
  }

  canSkip(step: Direction): boolean {
    const { group } = this.player
    const { hasNewer, hasOlder } = this.#window
    return !!group && (this.#rowsBeyond(group, step) > 0 || (step > 0 ? hasNewer : hasOlder))
  }

  toList() {
    void appNavigator.push('/chatPlayerList', { session: this.session, chatData: this.firstRow })
  }

  sendVoice(voice: Voice) {
    return addAIAudioChat(this.session, voice, this.#confirm)
  }

  /** The pick goes to the conversation being played, which needn't be the one beneath. */
  async toPhotoSelector() {
    if ((await mayUsePhotos()) && this.mounted) pickAndSend(this, '/chatPlayer', this.#confirm)
  }

  readonly #confirm = (row: ChatRow) => void showSendAudioDialog(this, row).then(() => this.#loadNews())

  async #initData() {
    const entry = pause(slideTime)
    const [start] = await Promise.all([this.#window.open(this.firstRow), entry])
    if (!this.mounted) return
    this.player.enter(this.#groupFrom(start, 1)!)
    await Promise.all([this.topicMode.check(), appNavigator.prefetch('/chatPlayerList')])
  }

  #groupFrom(index: number, step: Direction) {
    const run = runFrom(this.#window.rows, index, step, this.session)
    return run.length ? groupOf(run, this.session) : undefined
  }

  #edgeOf({ chats }: ChatsGroupData, step: Direction) {
    return this.#window.indexOf(chats.at(step > 0 ? -1 : 0)!)
  }

  #neighbour(group: ChatsGroupData, step: Direction) {
    return this.#groupFrom(this.#edgeOf(group, step) + step, step)
  }

  #rowsBeyond(group: ChatsGroupData, step: Direction) {
    const edge = this.#edgeOf(group, step)
    return step > 0 ? this.#window.rows.length - 1 - edge : edge
  }

  async #loadBeyond(group: ChatsGroupData, step: Direction) {
    if (this.#rowsBeyond(group, step) >= pageSize) return
    await (step > 0 ? this.#window.loadNewer() : this.#window.loadOlder())
  }

  async #markRead({ chats }: ChatsGroupData) {
    const chatIds = chats.map(({ chat }) => chat.id)
    await ChatCache.readChatsInChatIds(this.session.sessionId, chatIds)
    await this.#countUnread()
  }

  async #countUnread() {
    if (this.mounted) this.unreadCount = await SessionCache.unreadSessionMessageCount(this.session.sessionId)
  }

  async #loadNews() {
    if (!this.mounted) return
    // Further from the end, paging will come to them, unless a page has failed to load and the player waits.
    if (!this.#window.hasNewer || this.player.isAtEnd) await this.#window.loadNewer()
    this.player.wake()
    await this.#countUnread()
  }

  /** A message that was being sent has got further. */
  async #swap(chatId: string, sent: ChatRow) {
    if (sent.chat.getSessionId() !== this.session.sessionId) return
    const changed = await this.#window.change(row => (row.chat.id === chatId ? sent : undefined))
    if (changed.length) this.#regroup(changed)
    else if (sent.state !== ChatDataState.Sending) await this.#loadNews()
  }

  async #recall(chatIds: string[]) {
    const recalled = await this.#window.change(row => {
      if (!chatIds.includes(row.chat.id) || row.chat.chatType === ChatType.Withdraw) return undefined
      row.chat.chatType = ChatType.Withdraw
      return row
    })
    const current = this.#currentRow
    if (current && recalled.some(row => keyOf(row) === keyOf(current)))
      this.player.enter(this.#groupFrom(this.#window.indexOf(current), 1)!)
    else this.#regroup(recalled)
  }

  /** The message that is being played; during a summary, the first that it tells of. */
  get #currentRow(): ChatRow | undefined {
    const { group, item, strip } = this.player
    const key = item?.type === 'media' ? item.medias[strip!.index]?.key : item?.key
    return group?.chats.find(row => keyOf(row) === key) ?? group?.chats[0]
  }

  /** The first message that hasn't been reached; none at the end. */
  get #nextRow(): ChatRow | undefined {
    const { group, index, item, strip } = this.player
    if (!group) return this.firstRow
    const inGroup = item?.type === 'media' ? group.chats[strip!.index + 1] : group.entries[index]?.row
    return inGroup ?? this.#window.rows[this.#edgeOf(group, 1) + 1]
  }

  /** If any of these is in the group on screen, that becomes those of its rows which still belong with the current one. */
  #regroup(changed: ChatRow[]) {
    const { group } = this.player
    const keys = changed.map(keyOf)
    if (!group?.chats.some(row => keys.includes(keyOf(row)))) return
    const first = this.#edgeOf(group, -1)
    const rows = this.#window.rows.slice(first, first + group.chats.length)
    const at = group.chats.indexOf(this.#currentRow!)
    const [before, after] = [runFrom(rows, at, -1, this.session), runFrom(rows, at, 1, this.session)]
    this.player.update(groupOf([...before, ...after.slice(1)], this.session))
  }
}
