import type { ChatRow } from '../../cache/conversations/chat_rows'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import type { AnyPageState } from '../../navigation/page_state'
import { byQuery } from '../lists/page_sources'
import { PagedList } from '../lists/paged_list'

/**
 * Stored messages page by page, without those that are recalled meanwhile. `query` is given the id of the last one that
 * is shown, or ''.
 */
export function pagedChats(
  screen: AnyPageState,
  size: number,
  query: (cursor: string) => Promise<ChatRow[]>,
) {
  const list = new PagedList<ChatRow>(screen, {
    source: byQuery(size, (_page, last) => query(last?.chat.id ?? '')),
    idOf: ({ chat }) => chat.id,
  })
  screen.listen(NewWithdrawChatEvent, ({ chatIds }) => list.remove(({ chat }) => chatIds.includes(chat.id)))
  return list
}
