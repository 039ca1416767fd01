import { whenOnlineAgain } from '../../answers/when_online'
import { account } from '../../model/account'
import { FormatError } from '../../model/json'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { isUnanswered } from '../../net/response/failure_code'
import { firstPages, type ListPage, type PageSource } from './page_sources'

/** A finger near the end asks many times a second: after a page that failed or was the last, it is heard again this late. */
const askAgainAfter = 1000

interface PagedListOptions<Item> {
  /** The first page. */
  source: PageSource<Item>
  idOf: (item: Item) => string | number
  /** Hears a page as it arrives, before the screen is drawn. */
  onPage?: (items: Item[], isFirst: boolean) => void
  onFailure?: (reply: BaseResponse) => void
  /** Says why a page hasn't come, but not of a repeat that nobody has asked for. */
  tell?: (text: string) => void
  /** The end is shown, but scrolling to it asks for more all the same. */
  asksPastEnd?: boolean
}

/** A list that is loaded page by page, for as long as its screen lives. It holds no id twice. */
export class PagedList<Item> {
  /** Another array after every change. */
  items: Item[] = []
  isLoading = false
  noMoreData = false
  /** Why the last page didn't come, until one does. */
  failure: BaseResponse | undefined
  /** How the list goes on from what it shows. Nothing before the first page, and when a whole list is to be renewed. */
  #next: PageSource<Item> | undefined
  #restarts = 0
  #quietUntil = 0
  /** Known to show something that has changed. */
  #isOutdated = false
  /** Otherwise a list asks again when it is scrolled. An empty one has nothing to scroll. */
  readonly #repeatWhenOnline = whenOnlineAgain(() => {
    if (!this.screen.mounted) return
    if (this.#isOutdated) void this.renew({ isRepeat: true })
    else if (this.items.length === 0) void this.loadMore({ isRepeat: true })
  })

  constructor(
    private readonly screen: { readonly mounted: boolean; redraw(): void },
    private readonly options: PagedListOptions<Item>,
  ) {}

  /** The list is known to hold nothing. */
  get isEmpty(): boolean {
    return this.noMoreData && this.items.length === 0
  }

  /** What the server has beyond the items, also what comes to it later. */
  get rest(): PageSource<Item> {
    return this.#next ?? this.options.source
  }

  /** Loads the next page, which is the first at the beginning and the same again after a failure. */
  async loadMore({ isRepeat = false } = {}) {
    if (this.isLoading || (this.noMoreData && !this.options.asksPastEnd)) return
    const isFirst = !this.#next
    await this.#load(this.#next ?? firstPages(this.items.length, this.options.source), isFirst, isRepeat)
  }

  /** For the view: the user has scrolled or dragged near the end. */
  readonly onNearEnd = () => {
    if (performance.now() >= this.#quietUntil) void this.loadMore()
  }

  /**
   * Loads the first page again; a page that is on its way is dropped. The old items stay until the new ones come. If
   * they don't, the list goes on from the old ones, and one that was complete is next loaded as far as it is shown.
   */
  async refresh(source = this.options.source, isRepeat = false): Promise<void> {
    this.#restarts++
    if (this.noMoreData) this.#next = undefined
    this.#quietUntil = 0
    this.noMoreData = false
    await this.#load(source, true, isRepeat)
  }

  /** As `refresh`, for what has changed on another screen: the list stays as long as it is. */
  renew({ isRepeat = false } = {}): Promise<void> {
    this.#isOutdated = true
    return this.refresh(firstPages(this.items.length, this.options.source), isRepeat)
  }

  /** As `refresh`, for another filter or keyword: the list is emptied at once. */
  restart(): Promise<void> {
    this.items = []
    this.failure = this.#next = undefined
    return this.refresh()
  }

  /** For what the user has just made; a later page that holds it adds it no second time. */
  append(items: Item[]) {
    const { idOf } = this.options
    const ids = new Set(this.items.map(idOf))
    this.items = [...this.items, ...items.filter(item => !ids.has(idOf(item)))]
    this.screen.redraw()
  }

  remove(isGone: (item: Item) => boolean) {
    this.items = this.items.filter(item => !isGone(item))
    this.screen.redraw()
  }

  async #load(source: PageSource<Item>, isFirst: boolean, isRepeat: boolean) {
    const restarts = this.#restarts
    const isSameAccount = account.watch()
    const isWanted = () => restarts === this.#restarts && this.screen.mounted && isSameAccount()
    this.isLoading = true
    this.screen.redraw()
    try {
      const page = await source().catch(unreadable)
      if (!isWanted()) return
      if (page instanceof BaseResponse) this.#fail(page, isRepeat)
      else this.#take(page, isFirst)
      if (this.failure || this.noMoreData) this.#quietUntil = performance.now() + askAgainAfter
    } finally {
      if (restarts === this.#restarts) this.isLoading = false
      this.screen.redraw()
    }
  }

  #take({ items, isLast, next }: ListPage<Item>, isFirst: boolean) {
    const { idOf, onPage } = this.options
    const kept = isFirst ? [] : this.items
    const ids = new Set(kept.map(idOf))
    const added = items.filter(item => !ids.has(idOf(item)) && ids.add(idOf(item)))
    this.items = [...kept, ...added]
    this.noMoreData = isLast
    this.failure = undefined
    if (isFirst) this.#isOutdated = false
    this.#next = next
    onPage?.(added, isFirst)
  }

  #fail(reply: BaseResponse, isRepeat: boolean) {
    this.failure = reply
    // What the server has refused, it would refuse at every return of the user.
    if (isUnanswered(reply) && (this.items.length === 0 || this.#isOutdated)) this.#repeatWhenOnline()
    this.options.onFailure?.(reply)
    if (!isRepeat || !isUnanswered(reply)) this.options.tell?.(reply.msg)
  }
}

function unreadable(error: unknown): BaseResponse {
  if (error instanceof FormatError) return HttpErrorResponse.dataStructure
  throw error
}
