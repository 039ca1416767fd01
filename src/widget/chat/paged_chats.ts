import type { ChatRow } from '../../cache/chat_rows'
import type { AnyPageState } from '../../navigation/page_state'
import { byQuery } from '../lists/page_sources'
import { PagedList } from '../lists/paged_list'

/** Stored messages page by page. `query` is given the id of the last one that is shown, or ''. */
export const pagedChats = (
  screen: AnyPageState,
  size: number,
  query: (cursor: string) => Promise<ChatRow[]>,
) =>
  new PagedList<ChatRow>(screen, {
    source: byQuery(size, (_page, last) => query(last?.chat.id ?? '')),
    idOf: ({ chat }) => chat.id,
  })
