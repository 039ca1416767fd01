import { ChatCache } from '../../cache/conversations/chat_cache'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import { type ChatData, ChatTipsType } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { type AnyPageState, state } from '../../navigation/page_state'
import type { ListControl } from './timeline/chat_scroller'
import type { ConversationTimeline } from './timeline/conversation_timeline'
import { isBefore, rowKey } from './timeline/timeline_rows'

interface Conversation extends AnyPageState {
  readonly timeline: ConversationTimeline
  /** Absent until the screen is drawn. */
  readonly list: ListControl<ChatData> | null
}

const arrivesUnread = ({ chat }: ChatRow) => !chat.isSender || chat.chatType === ChatType.System

/** What the user hasn't seen of an open conversation, and the ways there: one for each of the three badges. */
export class UnreadTips {
  /** The oldest message that arrived before the user could see it, and that the player hasn't reached. */
  firstUnreadChat: ChatRow | undefined
  /** How many of those lie above the first screenful. */
  @state accessor unreadAboveCount = 0
  /** Those that mention the user and haven't been visited, the oldest first. */
  @state accessor unreadAtChats: ChatRow[] = []
  /** The mention that was visited last. */
  @state accessor highlightedChat: ChatRow | undefined
  /** What has arrived below the view since. */
  @state accessor newChats: ChatRow[] = []

  constructor(private readonly screen: Conversation) {
    screen.listen(NewWithdrawChatEvent, ({ chatIds }) => {
      this.unreadAtChats = this.unreadAtChats.filter(({ chat }) => !chatIds.includes(chat.id))
    })
  }

  redraw() {
    this.screen.redraw()
  }

  /** Opens the timeline, notes what is unread, and marks that as read. */
  async open() {
    const { screen } = this
    const { timeline } = screen
    const [, first, mentions] = await Promise.all([
      timeline.open(),
      ChatCache.getFirstUnreadChat(timeline.sessionId),
      ChatCache.getUnreadAtChats(timeline.sessionId),
    ])
    if (!first || !screen.mounted) return
    this.firstUnreadChat = first
    this.unreadAtChats = mentions
    const [top] = await Promise.all([screen.list?.topRow(), timeline.markRead({ andOlder: true })])
    const topMessage = timeline.rows.slice(0, timeline.rows.indexOf(top!) + 1).findLast(({ chat }) => chat)
    if (!topMessage || !screen.mounted || screen.list?.hasReached(first)) return
    const count = await ChatCache.countBetweenChatData(timeline.sessionId, first, topMessage as ChatRow)
    if (this.firstUnreadChat) this.unreadAboveCount = count
  }

  /** Messages were taken in. `isWatched` when the user was looking at the end. */
  arrive(rows: ChatRow[], isWatched: boolean) {
    const known = new Set(this.newChats.map(rowKey))
    const news = rows.filter(row => arrivesUnread(row) && !known.has(rowKey(row)))
    if (news.length) this.newChats = [...this.newChats, ...news]
    if (!isWatched) this.firstUnreadChat ??= news[0]
    // Also without news: a known message that was pushed once more is unread again.
    if (isWatched) this.#readNewChats()
  }

  async toFirstUnread() {
    const { firstUnreadChat: first, screen } = this
    if (!first) return
    await screen.timeline.showAround(first)
    const timeline = screen.timeline.shown
    const index = timeline.rows.findIndex(row => rowKey(row) === rowKey(first))
    if (index < 0) return
    const above = timeline.rows[index - 1]
    // The marker doesn't part a message from its time, and nothing was read before the very first one.
    const below = above && (above.tipsData.type === ChatTipsType.Time ? above : timeline.rows[index])
    timeline.setMarker(ChatTipsType.LastReadPosition, '— 上次浏览到这里 —', below)
    await screen.list?.scrollTo(first)
  }

  /** From the newest to the oldest, one with each call. */
  async toMention() {
    const mention = this.unreadAtChats.at(-1)
    if (!mention) return
    await this.screen.timeline.showAround(mention)
    await this.screen.list?.scrollTo(mention)
    this.highlightedChat = mention
    this.unreadAtChats = this.unreadAtChats.filter(row => row !== mention)
  }

  async toNewChats() {
    const { timeline, list } = this.screen
    timeline.showEnd()
    const keys = new Set(this.newChats.map(rowKey))
    const first = timeline.rows.find(row => keys.has(rowKey(row)))
    const marker = timeline.setMarker(ChatTipsType.NewDataPosition, '— 以下是新的消息 —', first)
    this.#readNewChats()
    await list?.scrollTo(marker)
  }

  /** A badge goes when what it leads to has come into view. */
  followView() {
    const { list, timeline } = this.screen
    if (timeline.isEndShown && list?.isAtEnd && this.newChats.length) this.#readNewChats()
    if (this.unreadAboveCount && list?.hasReached(this.firstUnreadChat!)) this.unreadAboveCount = 0
  }

  /** Only the user's own scrolling ends a highlight. */
  followUser() {
    if (this.highlightedChat) this.highlightedChat = undefined
    this.followView()
  }

  isHighlighted(row: ChatData): boolean {
    return this.highlightedChat !== undefined && rowKey(row) === rowKey(this.highlightedChat)
  }

  /** After another screen, such as the player, may have shown the new messages. */
  async recount() {
    if (!this.newChats.length) return
    const unread = await ChatCache.getUnreadChatsCount(this.screen.timeline.sessionId)
    this.newChats = this.newChats.slice(Math.max(0, this.newChats.length - unread))
  }

  /** The player has told the messages from `first` up to `next`, or to the end. */
  followPlayer(first: ChatRow, next: ChatRow | undefined) {
    const unread = this.firstUnreadChat
    if (!unread || isBefore(unread, first) || (next && isBefore(next, unread))) return
    this.firstUnreadChat = next
    // They may have been counted only after the player was opened.
    this.unreadAboveCount = 0
  }

  /** No badge leads to a message that has been deleted. */
  drop(isGone: (row: ChatRow) => boolean) {
    if (this.firstUnreadChat && isGone(this.firstUnreadChat)) {
      this.firstUnreadChat = undefined
      this.unreadAboveCount = 0
    }
    this.unreadAtChats = this.unreadAtChats.filter(row => !isGone(row))
    this.newChats = this.newChats.filter(row => !isGone(row))
  }

  #readNewChats() {
    if (this.newChats.length) this.newChats = []
    void this.screen.timeline.markRead()
  }
}
