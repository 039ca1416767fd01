import type { ChatRow } from '../../../cache/conversations/chat_rows'
import type { ChatData } from '../../../model/chat_data'
import { ChatTimeline } from './chat_timeline'
import { rowKey } from './timeline_rows'

/**
 * The end of a conversation, which takes in what arrives and what is sent. A message far above is shown at once, among
 * those around it: this past is on screen in place of the end, until one of them has grown as far as the other.
 */
export class ConversationTimeline extends ChatTimeline {
  #past: ChatTimeline | undefined
  #isPastShown = false

  /** What is on screen. */
  get shown(): ChatTimeline {
    return (this.#isPastShown && this.#past) || this
  }

  get isEndShown(): boolean {
    return this.shown === this
  }

  /** Also those that aren't on screen. */
  get allMessages(): ChatRow[] {
    return [...(this.#past?.messages ?? []), ...this.messages]
  }

  has(row: ChatData): boolean {
    return this.allMessages.some(other => rowKey(other) === rowKey(row))
  }

  showEnd() {
    this.#show(this)
  }

  /** Shows a message with those around it, if it is still stored. */
  async showAround(row: ChatRow) {
    const loaded = [this, this.#past].find(stretch => stretch?.find(row.chat.id))
    if (loaded) return this.#show(loaded)
    const past = new ChatTimeline(this.screen, this.sessionId)
    await past.openAt(row)
    if (!past.rows.length) return
    this.#past = past
    this.#show(past)
    this.#joinPast()
  }

  override async loadOlder() {
    await (this.isEndShown ? super.loadOlder(this.#past) : this.shown.loadOlder())
    this.#joinPast()
  }

  override async loadNewer() {
    if (this.isEndShown) return
    await this.shown.loadNewer()
    this.#joinPast()
  }

  override takeArrivals(arrivals: ChatRow[]): ChatRow[] {
    this.#past?.takeArrivals(arrivals)
    return super.takeArrivals(arrivals)
  }

  override addOwn(row: ChatRow) {
    super.addOwn(row)
    this.showEnd()
  }

  override remove(chatIds: string[]) {
    super.remove(chatIds)
    this.#past?.remove(chatIds)
  }

  override async dropCleared() {
    const isGone = await super.dropCleared()
    if (this.#past?.messages.some(isGone)) this.#past = undefined
    this.screen.redraw()
    return isGone
  }

  #show(stretch: ChatTimeline) {
    this.#isPastShown = stretch !== this
    this.screen.redraw()
  }

  #joinPast() {
    if (this.#past && this.join(this.#past)) this.#past = undefined
  }
}
