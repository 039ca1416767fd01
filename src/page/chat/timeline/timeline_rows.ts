import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { ChatData, ChatDataState, ChatTipsType } from '../../../model/chat_data'

/** A message that is further than this from the last one that shows its time shows its own. In seconds. */
const timeTipGap = 600

const isMessage = (row: ChatData): row is ChatRow => row.chat !== undefined

/** In the order of the store: by time, and within a second by arrival. */
export const isBefore = (one: ChatRow, other: ChatRow) =>
  (one.chat.createdAt - other.chat.createdAt || one.rowId - other.rowId) < 0

/** What a row is known by while it is drawn: a message keeps it when the server's copy takes its place. */
export const rowKey = (row: ChatData): unknown => row.rowId || row

const needsTimeTip = ({ chat }: ChatRow, lastTime: number) => Math.abs(chat.createdAt - lastTime) > timeTipGap

/** Messages with the lines between them, the oldest first, and each message once. */
export class TimelineRows {
  /** A new list after every change of its members. */
  rows: readonly ChatData[] = []
  /** The times that the first and the last time tip show. */
  #topTime = 0
  #bottomTime = 0

  constructor(private readonly changed: () => void) {}

  get messages(): ChatRow[] {
    return this.rows.filter(isMessage)
  }

  find(chatId: string): ChatRow | undefined {
    return this.rows.findLast((row): row is ChatRow => row.chat?.id === chatId)
  }

  /** A message that the user has just written stands last, whatever the phone's clock says. */
  addOwn(row: ChatRow) {
    this.#set([...this.rows, ...this.#unknown([row])])
  }

  /** Puts `row` in the place of the message that went by `chatId`, or where the server's time says. */
  replace(chatId: string, row: ChatRow) {
    const old = this.find(chatId)
    // A row that has changed in place draws itself.
    if (!old || old === row) return
    const others = this.rows.filter(other => other === old || other.chat?.id !== row.chat.id)
    this.#set(
      inOrder(
        others.map(other => (other === old ? row : other)),
        row,
      ),
    )
  }

  /** The lines between them stay. */
  remove(chatIds: string[]) {
    const doomed = new Set(chatIds)
    this.#set(this.rows.filter(({ chat }) => !chat || !doomed.has(chat.id)))
  }

  /** Moves the one line of its kind to just above `row`, or takes it away. */
  setMarker(type: ChatTipsType, content: string, row: ChatData | undefined): ChatData {
    const marker = ChatData.tips(type, content)
    const others = this.rows.filter(({ tipsData }) => tipsData.type !== type)
    this.#set(others.flatMap(other => (other === row ? [marker, other] : other)))
    return marker
  }

  /** `page` has the newest first. A time stands above the newest message of each run. */
  protected prepend(page: ChatRow[]) {
    const added: ChatData[] = []
    for (const row of this.#unknown(page)) {
      added.push(row)
      if (!needsTimeTip(row, this.#topTime)) continue
      added.push(ChatData.time(row.chat.createdAt))
      this.#topTime = row.chat.createdAt
      this.#bottomTime ||= this.#topTime
    }
    this.#set([...added.reverse(), ...this.rows])
  }

  /** Takes over those of `other` that stand above these, with their lines. */
  protected prependRows(other: TimelineRows, isAbove: (row: ChatRow) => boolean) {
    const end = other.rows.findLastIndex(row => isMessage(row) && isAbove(row)) + 1
    const unknown = new Set(this.#unknown(other.messages))
    const added = other.rows.slice(0, end).filter(row => !isMessage(row) || unknown.has(row))
    if (added.length) this.#topTime = other.#topTime
    this.#set([...added, ...this.rows])
  }

  /** `page` has the oldest first. */
  protected append(page: ChatRow[]) {
    const added: ChatData[] = []
    for (const row of this.#unknown(page)) {
      if (needsTimeTip(row, this.#bottomTime)) {
        added.push(ChatData.time(row.chat.createdAt))
        this.#bottomTime = row.chat.createdAt
      }
      added.push(row)
    }
    this.#set([...this.rows, ...added])
  }

  /** For messages that have just arrived; they get no time tips. */
  protected insertByTime(arrivals: ChatRow[]) {
    if (!arrivals.length) return
    let rows = [...this.rows]
    for (const row of arrivals) {
      const isSame = ({ rowId, chat }: ChatData) => rowId === row.rowId || chat?.id === row.chat.id
      const same = rows.findLast(isSame)
      if (!same) rows.splice(placeFor(row, rows), 0, row)
      // What is shown of a message on its way knows more than the store: how far it has come.
      else if (row.state !== ChatDataState.Sending)
        rows = inOrder(
          rows.flatMap(other => (other === same ? row : isSame(other) ? [] : other)),
          row,
        )
    }
    this.#set(rows)
  }

  /** Drops the other messages, and all lines. */
  protected keepOnly(isKept: (row: ChatRow) => boolean) {
    this.#set(this.messages.filter(isKept))
  }

  #unknown(candidates: ChatRow[]): ChatRow[] {
    const known = new Set(this.messages.flatMap(({ rowId, chat }) => [rowId, chat.id]))
    return candidates.filter(({ rowId, chat }) => !known.has(rowId) && !known.has(chat.id))
  }

  #set(rows: ChatData[]) {
    this.rows = rows
    this.changed()
  }
}

/** Only these have the server's time. */
const isSent = (row: ChatData): row is ChatRow => isMessage(row) && row.state === ChatDataState.Sent

/**
 * Just below the last message that is older, so that a line stays with the message under it. One that wasn't sent stands
 * where the user wrote it: it leads past no newer one that was, nor past one of his that he had written before.
 */
function placeFor(row: ChatRow, rows: ChatData[]): number {
  if (!rows.some(isMessage)) return rows.length
  const isOlder = (other: ChatData) => isMessage(other) && isBefore(other, row)
  let place = rows.findLastIndex(other => isSent(other) && isOlder(other)) + 1
  for (let index = place; index < rows.length && !isSent(rows[index]!); index++)
    if (isOlder(rows[index]!) && rows[index]!.rowId < row.rowId) place = index + 1
  return place
}

/** Moves a message that has overtaken another on its way, or was overtaken, to where the other phone shows it. */
function inOrder(rows: ChatData[], row: ChatRow): ChatData[] {
  const sent = rows.filter(isSent)
  const place = sent.indexOf(row)
  if (place < 0) return rows
  const [above, below] = [sent[place - 1], sent[place + 1]]
  if (!(above && isBefore(row, above)) && !(below && isBefore(below, row))) return rows
  const others = rows.filter(other => other !== row)
  return others.toSpliced(placeFor(row, others), 0, row)
}
