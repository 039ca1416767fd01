import { ChatCache } from '../../../cache/conversations/chat_cache'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { Turns } from '../../../utils/turns'
import { keyOf } from './play_groups'

export const pageSize = 50

/** Stored messages of a conversation around one of them, the oldest first. It grows at both ends. */
export class RowWindow {
  rows: ChatRow[] = []
  hasOlder = true
  hasNewer = true
  /** The row id up to which arrivals are known of. */
  #lastArrival: number | undefined
  readonly #loads = new Turns()
  readonly #keys = new Set<string>()

  constructor(readonly sessionId: string) {}

  /** -1 for one that isn't loaded. */
  indexOf(row: ChatRow): number {
    const key = keyOf(row)
    return this.rows.findLastIndex(other => keyOf(other) === key)
  }

  /** Gives the place of `start` among the rows. One that is no longer stored still has its place. */
  open(start: ChatRow): Promise<number> {
    return this.#loads.take(async () => {
      // When that fails it begins with `start` alone, and the next pages bring the rest.
      const range = await this.#readAround(start).catch((): ChatRow[] => [])
      this.rows = this.#fresh(range.length ? range : [start])
      const index = this.rows.findIndex(({ chat }) => chat.id === start.chat.id)
      if (range.length) {
        this.hasOlder = index + 1 >= pageSize
        this.hasNewer = range.length - index >= pageSize
      }
      return index
    })
  }

  loadOlder(): Promise<void> {
    return this.#loads.take(async () => {
      if (!this.hasOlder || !this.rows.length) return
      const page = await ChatCache.getChatsBefore(this.sessionId, this.rows[0], pageSize)
      this.rows.unshift(...this.#fresh(page.reverse()))
      this.hasOlder = page.length === pageSize
    })
  }

  /** The next page. After the last one, whatever has arrived since, even if it's dated earlier. */
  loadNewer(): Promise<void> {
    return this.#loads.take(async () => {
      if (!this.rows.length) return
      const lastArrival = await this.#readLastArrival()
      if (this.hasNewer) {
        const page = await ChatCache.getChatsAfter(this.sessionId, this.rows.at(-1)!, pageSize)
        this.rows.push(...this.#fresh(page))
        this.hasNewer = page.length === pageSize
      }
      if (this.hasNewer) return
      const arrivals = await ChatCache.getChatsArrivedAfter(this.sessionId, lastArrival)
      this.#lastArrival = arrivals.at(-1)?.rowId ?? lastArrival
      this.rows.push(...this.#fresh(arrivals))
    })
  }

  /** Changes loaded rows once the loads under way are done: these may have read them as they were before. */
  change(changed: (row: ChatRow) => ChatRow | undefined): Promise<ChatRow[]> {
    return this.#loads.take(async () =>
      this.rows.flatMap((row, index) => {
        const next = changed(row)
        return next ? (this.rows[index] = next) : []
      }),
    )
  }

  async #readLastArrival(): Promise<number> {
    return (this.#lastArrival ??= (await ChatCache.getArrivals(this.sessionId)).last)
  }

  async #readAround(start: ChatRow): Promise<ChatRow[]> {
    await this.#readLastArrival()
    return ChatCache.getChatDataInRange(this.sessionId, start, pageSize)
  }

  #fresh(rows: ChatRow[]) {
    return rows.filter(row => !this.#keys.has(keyOf(row)) && this.#keys.add(keyOf(row)))
  }
}
