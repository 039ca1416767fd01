import { after } from '../../../answers/after'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { isBeingSent } from '../../../manager/messages/under_way'
import { ChatDataState } from '../../../model/chat_data'
import { ChatType } from '../../../model/enum/chat_type'
import { nowInSeconds } from '../../../model/time'
import type { AnyPageState } from '../../../navigation/page_state'
import { latestOnly } from '../../../utils/latest_only'
import { followRowChanges } from './row_changes'
import { isBefore, TimelineRows } from './timeline_rows'

const pageSize = 50
/** How many messages stand on each side of one that was found. */
const windowSize = 20

/** How long a message that the app was closed over may still look as if it were being sent. In seconds. */
const longestSending = 60
const longestVideoSending = 300

/** In seconds; below 0 it has run out. */
function timeLeftToSend({ chat }: ChatRow): number {
  const limit = chat.chatType === ChatType.Video ? longestVideoSending : longestSending
  return chat.createdAt + limit - nowInSeconds()
}

/**
 * An unbroken stretch of a conversation, read from its store and kept current for as long as `screen` lives. It opens
 * at the end or at a message, and grows page by page.
 */
export class ChatTimeline extends TimelineRows {
  isLoadingOlder = false
  hasOlder = false
  #isLoadingNewer = false
  #hasNewer = false
  /** Where the next pages begin. They still say so when they have been deleted. */
  #oldest: ChatRow | undefined
  #newest: ChatRow | undefined
  /** Everything that was stored up to this row id has been looked at. */
  #lastArrival = 0
  #opening: Promise<unknown> = Promise.resolve()

  constructor(
    protected readonly screen: AnyPageState,
    readonly sessionId: string,
  ) {
    super(() => screen.redraw())
    followRowChanges(screen, this)
  }

  /** Loads the newest page. */
  async open() {
    const reading = Promise.all([
      ChatCache.getArrivals(this.sessionId),
      ChatCache.getChatsBefore(this.sessionId, undefined, pageSize),
    ])
    this.#opening = reading
    const [{ last }, page] = await reading
    this.#lastArrival = last
    this.#takeOlder(page, page.length === pageSize)
  }

  /** Loads the messages around one that was found; none when it isn't stored any more. */
  async openAt(found: ChatRow) {
    const window = await ChatCache.getChatDataInRange(this.sessionId, found, windowSize)
    this.#newest = window.at(-1)
    this.#hasNewer = window.length > 0
    this.#takeOlder(window.toReversed(), window.length > 0)
  }

  /** As far as `past`, a stretch further up, where that is nearer than a page. */
  async loadOlder(past?: ChatTimeline) {
    if (!this.hasOlder || this.isLoadingOlder) return
    this.#setLoadingOlder(true)
    try {
      const page = await ChatCache.getChatsBefore(this.sessionId, this.#oldest, pageSize)
      const rows = past ? page.filter(row => past.#isBelow(row)) : page
      const isReached = rows.length < page.length
      if (isReached) past!.#hasNewer = false
      this.#takeOlder(rows, isReached || page.length === pageSize)
    } catch (error) {
      // The list would ask again at once, and for ever.
      this.hasOlder = false
      throw error
    } finally {
      this.#setLoadingOlder(false)
    }
  }

  /** After `openAt`. */
  async loadNewer() {
    if (!this.#hasNewer || this.#isLoadingNewer) return
    this.#isLoadingNewer = true
    try {
      const page = await ChatCache.getChatsAfter(this.sessionId, this.#newest!, pageSize)
      this.#hasNewer = page.length === pageSize
      this.#newest = page.at(-1) ?? this.#newest
      this.append(page)
    } finally {
      this.#isLoadingNewer = false
    }
  }

  /**
   * After `open`: takes in what has been stored since, each message at its time, and gives it. One that lies beyond
   * what is loaded is left to the paging. Those who ask during a reading share the next one.
   */
  readonly loadArrivals = latestOnly(async (): Promise<ChatRow[]> => {
    await this.#opening
    if (!this.screen.mounted) return []
    const arrivals = await ChatCache.getChatsArrivedAfter(this.sessionId, this.#lastArrival)
    this.#lastArrival = arrivals.at(-1)?.rowId ?? this.#lastArrival
    return this.takeArrivals(arrivals)
  })

  /** Gives those that lie within what is loaded. */
  takeArrivals(arrivals: ChatRow[]): ChatRow[] {
    const taken = arrivals.filter(row => !this.#isAbove(row) && !this.#isBelow(row))
    this.insertByTime(taken)
    return taken
  }

  /** Takes over the rows of a stretch further up, unless others are missing in between. */
  join(past: ChatTimeline): boolean {
    if (this.isLoadingOlder || (past.#hasNewer && this.#isAbove(past.#newest!))) return false
    this.prependRows(past, row => this.#isAbove(row))
    // A page that was under way may have led further up already.
    if (this.#isAbove(past.#oldest!)) {
      this.#oldest = past.#oldest
      this.hasOlder = past.hasOlder
    }
    return true
  }

  /** Marks what has been taken in. With `andOlder`, also all that lies above it. */
  async markRead({ andOlder = false } = {}) {
    const time = this.hasOlder && !andOlder ? this.#oldest!.chat.createdAt : 0
    await ChatCache.readChatsUpTo(this.sessionId, this.#lastArrival, time)
  }

  /** Some conversation's history was cleared: asks the store whether it was this one's. Gives what tells a lost row. */
  async dropCleared(): Promise<(row: ChatRow) => boolean> {
    const known = Math.max(this.#lastArrival, ...this.messages.slice(-pageSize).map(({ rowId }) => rowId))
    const { first } = await ChatCache.getArrivals(this.sessionId)
    const isGone = ({ rowId }: ChatRow) => (first ? rowId < first : rowId <= known)
    if (this.messages.some(isGone) || !first) {
      this.hasOlder = false
      this.keepOnly(row => !isGone(row))
    }
    return isGone
  }

  /** Whether the paging is still to bring it. */
  #isAbove(row: ChatRow): boolean {
    return this.hasOlder && isBefore(row, this.#oldest!)
  }

  #isBelow(row: ChatRow): boolean {
    return this.#hasNewer && isBefore(this.#newest!, row)
  }

  #setLoadingOlder(isLoading: boolean) {
    this.isLoadingOlder = isLoading
    this.screen.redraw()
  }

  /** `rows` has the newest first. */
  #takeOlder(rows: ChatRow[], hasOlder: boolean) {
    if (!this.screen.mounted) return
    for (const row of rows) if (row.state === ChatDataState.Sending) this.#failWhenAbandoned(row)
    this.hasOlder = hasOlder
    this.#oldest = rows.at(-1) ?? this.#oldest
    this.prepend(rows)
  }

  #failWhenAbandoned(row: ChatRow) {
    if (isBeingSent(row.chat.id)) return
    const fail = () => {
      row.state = ChatDataState.Failed
      void ChatCache.updateChatState(this.sessionId, row.chat.id)
      this.screen.redraw()
    }
    const left = timeLeftToSend(row)
    if (left < 0) fail()
    else this.screen.endWith(after(1000 * left, fail))
  }
}
