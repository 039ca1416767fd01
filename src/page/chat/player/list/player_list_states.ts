import { ChatCache } from '../../../../cache/conversations/chat_cache'
import type { ChatRow } from '../../../../cache/conversations/chat_rows'
import { SessionCache } from '../../../../cache/conversations/session_cache'
import type { ChatData } from '../../../../model/chat_data'
import { ChatType } from '../../../../model/enum/chat_type'
import type { Session } from '../../../../model/session'
import { appNavigator } from '../../../../navigation/navigator'
import { PageState, state } from '../../../../navigation/page_state'
import { plainText } from '../../../../widget/chat/notice_lines'
import type { Direction } from '../../../../widget/player/player'
import { isPinned } from '../../list/list_rows'
import { belongTogether, unsupportedText } from '../families'
import { type ChatsGroupData, generateChatsGroup } from '../play_groups'
import { RowWindow } from '../row_window'

/** A card opens with so many groups before its starting one, and so many in all, if its conversation has them. */
const groupsBefore = 5
const groupsInAll = 10

export interface SessionPlayerData {
  session: Session
  /** Where the card starts. Without it: at the first unread message, else at the newest. */
  chatData?: ChatData
}

/** All conversations as cards, to choose what the player beneath goes on with. */
export class ChatPlayerListPageState extends PageState<Required<SessionPlayerData>> {
  @state accessor cards: SessionPlayerData[] = []
  /** The card of the conversation being played, and the one that is shown. */
  playingIndex = 0
  @state accessor pageIndex = 0
  #hasAskedForOthers = false

  override initState() {
    this.cards = [this.args]
  }

  isFilled(index: number): boolean {
    return Math.abs(index - this.pageIndex) <= 1
  }

  titleOf(index: number): string {
    if (index === this.playingIndex) return '当前播放对话'
    return index < this.playingIndex ? '上一段对话' : '下一段对话'
  }

  play(session: Session, chatData: ChatRow) {
    if (!this.isInFront) return
    this.pop()
    void appNavigator.pushReplacement(appNavigator.top!.state, '/chatPlayer', { session, chatData })
  }

  /** Not before the first card is seen, which reading the others would hold up. */
  async loadOthers() {
    if (this.#hasAskedForOthers) return
    this.#hasAskedForOthers = true
    const stored = await SessionCache.getSessions()
    const sessions = [...stored.filter(isPinned), ...stored.filter(session => !isPinned(session))]
    const playing = sessions.findIndex(({ sessionId }) => sessionId === this.args.session.sessionId)
    this.pageIndex = this.playingIndex = Math.max(0, playing)
    const cards = sessions.map((session, index) => (index === playing ? this.args : { session }))
    // A conversation that is hidden from the list can be played all the same.
    this.cards = playing < 0 ? [this.args, ...cards] : cards
  }
}

/** One card: the groups of a conversation around its starting message. */
export class ChatPlayerListState extends PageState<SessionPlayerData> {
  groups: ChatsGroupData[] = []
  /** The group that begins at the starting message. */
  currentGroupIndex = -1
  @state accessor isInitializing = true
  /** The ends at which the user waits for more. */
  readonly loading = new Set<Direction>()
  #window!: RowWindow
  #start!: ChatRow
  #firstUnreadChat: ChatRow | undefined

  override initState() {
    this.#window = new RowWindow(this.args.session.sessionId)
    void this.#initData().finally(() => (this.isInitializing = false))
  }

  summaryOf({ chats, summary }: ChatsGroupData): string {
    return chats[0]!.chat.chatType >= ChatType.AIStandInSessionStart ? unsupportedText : plainText(summary)
  }

  isUnread({ chats }: ChatsGroupData): boolean {
    const since = this.#firstUnreadChat?.chat.createdAt ?? Infinity
    return chats.some(({ chat }) => chat.createdAt >= since)
  }

  /** The user has scrolled near that end. */
  async loadMore(step: Direction) {
    if (this.isInitializing || !this.groups.length || this.loading.has(step) || !this.#hasMore(step)) return
    this.loading.add(step)
    try {
      await this.#grow(step)
    } finally {
      this.loading.delete(step)
      this.redraw()
    }
  }

  async #initData() {
    const { session, chatData } = this.args
    this.#firstUnreadChat = await ChatCache.getFirstUnreadChat(session.sessionId)
    const start =
      (chatData as ChatRow | undefined) ??
      this.#firstUnreadChat ??
      (await ChatCache.getChatsBefore(session.sessionId, undefined, 1))[0]
    if (!start) return
    const index = await this.#window.open(start)
    this.#start = this.#window.rows[index] ?? start
    this.#regroup()
    while (this.currentGroupIndex < groupsBefore && this.#hasMore(-1)) await this.#grow(-1)
    while (this.groups.length < groupsInAll && this.#hasMore(1)) await this.#grow(1)
  }

  #hasMore(step: Direction) {
    return this.mounted && (step > 0 ? this.#window.hasNewer : this.#window.hasOlder)
  }

  /** Reads pages until they give another line: a page that only lengthens the outermost group shows nothing new. */
  async #grow(step: Direction) {
    // One group may be thousands of messages: the lines that are known are shown meanwhile.
    this.redraw()
    const window = this.#window
    const edge = window.rows.at(step > 0 ? -1 : 0)!
    for (let isSameGroup = true; isSameGroup && this.#hasMore(step);) {
      const outermost = window.rows.at(step > 0 ? -1 : 0)!
      await (step > 0 ? window.loadNewer() : window.loadOlder())
      const at = window.rows.indexOf(outermost)
      const page = step > 0 ? window.rows.slice(at + 1) : window.rows.slice(0, at)
      isSameGroup = page.every(({ chat }) => belongTogether(edge.chat, chat, this.args.session))
    }
    this.#regroup()
  }

  #regroup() {
    const { rows } = this.#window
    this.groups = generateChatsGroup(rows, this.args.session, Math.max(0, rows.indexOf(this.#start)))
    this.currentGroupIndex = this.groups.findIndex(({ chats }) => chats[0] === this.#start)
  }
}
