import type { Chat } from '../../../model/chat'
import { HttpApi } from '../../../net/http_api'

/** The comments of one post for one visit of the player: a page that comes late can't reach the next post. */
export class PostComments {
  /** In the server's order, with what the user has written since behind those that were loaded then. */
  chats: Chat[] = []
  #lastScore = ''
  #noMoreChats = false
  #loading: Promise<boolean> | undefined

  constructor(
    readonly mediaId: string,
    private readonly changed: () => void,
  ) {}

  get isLoading(): boolean {
    return this.#loading !== undefined
  }

  /** True when new comments have come. Whoever asks while a page is on its way waits for that one. */
  async loadMore(): Promise<boolean> {
    if (!this.#loading && !this.#noMoreChats) {
      this.#loading = this.#loadPage().finally(() => {
        this.#loading = undefined
        this.changed()
      })
      this.changed()
    }
    return this.#loading ?? false
  }

  add(chat: Chat) {
    this.#append([chat])
    this.changed()
  }

  remove(chatIds: string[]) {
    this.chats = this.chats.filter(({ id }) => !chatIds.includes(id))
    this.changed()
  }

  async #loadPage() {
    const reply = await HttpApi.getMediaChats({ mediaId: this.mediaId, lastScore: this.#lastScore })
    if (reply.code !== 0) return false
    const { chats, lastScore, noMoreData } = reply
    const hasNew = this.#append(chats)
    this.#lastScore = lastScore
    // A server that repeats itself would do so for ever.
    this.#noMoreChats = noMoreData || (chats.length > 0 && !hasNew)
    return hasNew
  }

  #append(chats: Chat[]): boolean {
    const listed = new Set(this.chats.map(({ id }) => id))
    const added = chats.filter(({ id }) => !listed.has(id))
    this.chats = [...this.chats, ...added]
    return added.length > 0
  }
}
