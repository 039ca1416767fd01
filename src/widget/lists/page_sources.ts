import type { OwnChanges } from '../../answers/own_changes'
import type { Reply } from '../../net/http_api/endpoint'
import { BaseResponse } from '../../net/response/base_response'

export interface ListPage<Item> {
  items: Item[]
  isLast: boolean
  next: PageSource<Item>
}

/** Gives one page of a list with the way to the next one, or the reply that refused it. */
export type PageSource<Item> = () => Promise<ListPage<Item> | BaseResponse>

/** The first pages as one, until there are so many items or no more. */
export function firstPages<Item>(count: number, source: PageSource<Item>): PageSource<Item> {
  return async () => {
    let page = await source()
    while (!(page instanceof BaseResponse) && !page.isLast && page.items.length < count) {
      const { items } = page
      const further = await page.next()
      page = further instanceof BaseResponse ? further : { ...further, items: [...items, ...further.items] }
    }
    return page
  }
}

/** The pages with what has changed here since each was asked for, without the items that `isShown` then leaves out. */
export function upToDate<Item extends { id: string }>(
  changes: OwnChanges<Item>,
  source: PageSource<Item>,
  isShown: (item: Item) => boolean = () => true,
): PageSource<Item> {
  return async () => {
    const { mark } = changes
    const page = await source()
    if (page instanceof BaseResponse) return page
    const items = page.items.map(item => changes.applyTo(item, mark)).filter(isShown)
    return { ...page, items, next: upToDate(changes, page.next, isShown) }
  }
}

/**
 * A list of the server whose every page names the cursor of the next. One that names none leaves the last one as it
 * was: what is added later follows it. A page that leads no further is the last, whatever the server says.
 */
export function byScore<View extends { lastScore: string; noMoreData: boolean }, Item>(
  request: (lastScore: string) => Promise<Reply<View>>,
  itemsOf: (reply: View) => Item[],
  lastScore = '',
): PageSource<Item> {
  return async () => {
    const reply = await request(lastScore)
    if (reply.code !== 0) return reply as BaseResponse
    const page = reply as View
    const nextScore = page.lastScore || lastScore
    return {
      items: itemsOf(page),
      isLast: page.noMoreData || nextScore === lastScore,
      next: byScore(request, itemsOf, nextScore),
    }
  }
}

/** How long the one list in a reply is, with the entries that can't be read. */
const sentCount = ({ data }: { data?: unknown }) => Object.values(data ?? {}).find(Array.isArray)?.length ?? 0

/** A list of the server with numbered pages. One that isn't sent full is the last. */
export function byPageNumber<View, Item>(
  size: number,
  request: (page: number) => Promise<Reply<View>>,
  itemsOf: (reply: View) => Item[],
  page = 1,
): PageSource<Item> {
  return async () => {
    const reply = await request(page)
    if (reply.code !== 0) return reply as BaseResponse
    return {
      items: itemsOf(reply as View),
      isLast: sentCount(reply as { data?: unknown }) < size,
      next: byPageNumber(size, request, itemsOf, page + 1),
    }
  }
}

/** A list in a store, asked by the page's number or for what follows the last item. A page that isn't full is the last. */
export function byQuery<Item>(
  size: number,
  query: (page: number, last?: Item) => Promise<Item[]>,
  page = 1,
  last?: Item,
): PageSource<Item> {
  return async () => {
    const items = await query(page, last)
    return { items, isLast: items.length < size, next: byQuery(size, query, page + 1, items.at(-1) ?? last) }
  }
}
