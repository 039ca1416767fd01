import { type ChatType, chatTypesThat } from '../../model/enum/chat_type'
import {
  type ChatRow,
  latestArrivalFirst,
  newestFirst,
  oldestFirst,
  readTable,
  type Selection,
  unsentMessages,
} from './chat_rows'
import { containsKey, ofTypes } from './chat_search'
import { countChats, isUnread, unreadMention } from './unread_messages'
import { openConversation, tableOf } from './conversation_tables'

export const memberPageSize = 20
export const keyPageSize = 10

const membersTypes = chatTypesThat(({ isOfMember }) => isOfMember === true)

async function select(sessionId: string, selection: Selection): Promise<ChatRow[]> {
  const { database, table } = await openConversation(sessionId)
  const [chats] = await readTable(database, table, selection)
  return chats!
}

/** The messages that arrived before that of the cursor; all when it isn't stored. */
const selectBefore = (sessionId: string, cursor: string, { where, args = [], limit }: Partial<Selection>) =>
  select(sessionId, {
    where: `${where} AND
      c.id < IFNULL((SELECT id FROM ${tableOf(sessionId)} WHERE chat_id = ?), ${Number.MAX_SAFE_INTEGER})`,
    args: [...args, cursor],
    orderBy: latestArrivalFirst,
    limit,
  })

/** Compares with where a message stands, or stood before it was deleted. */
const isPlaced = (relation: '<' | '>') => `(c.created_at, c.id) ${relation} (?, ?)`
const placeOf = ({ chat, rowId }: ChatRow) => [chat.createdAt, rowId]

/** What reads the messages of one conversation. */
export const chatQueries = {
  async getLatestChat(sessionId: string): Promise<ChatRow | undefined> {
    const [latest] = await select(sessionId, { orderBy: newestFirst, limit: 1 })
    return latest
  },

  async getFirstUnreadChat(sessionId: string): Promise<ChatRow | undefined> {
    const [first] = await select(sessionId, { where: isUnread, orderBy: oldestFirst, limit: 1 })
    return first
  },

  /** Unread messages that mention the user, the oldest first. */
  getUnreadAtChats: (sessionId: string): Promise<ChatRow[]> =>
    select(sessionId, { ...unreadMention(), orderBy: oldestFirst }),

  atChatNum(sessionId: string): Promise<number> {
    const { where, args } = unreadMention()
    return countChats(sessionId, where, args)
  },

  getUnreadChatsCount: (sessionId: string): Promise<number> => countChats(sessionId, isUnread),

  /** Up to `size` messages that end with `found` and as many that begin with it, the oldest first; none without it. */
  async getChatDataInRange(sessionId: string, found: ChatRow, size: number): Promise<ChatRow[]> {
    const { database, table } = await openConversation(sessionId)
    const side = (relation: string, orderBy: string): Selection => ({
      where: `(c.created_at, c.id) ${relation} (SELECT created_at, id FROM ${table} WHERE chat_id = ?)`,
      args: [found.chat.id],
      orderBy,
      limit: size,
    })
    const [before, after] = await readTable(database, table, side('<=', newestFirst), side('>=', oldestFirst))
    return [...before!.reverse(), ...after!.slice(1)]
  },

  /** The newest first; without `row`, from the end of the conversation. */
  getChatsBefore: (sessionId: string, row: ChatRow | undefined, size: number): Promise<ChatRow[]> =>
    select(sessionId, {
      ...(row && { where: isPlaced('<'), args: placeOf(row) }),
      orderBy: newestFirst,
      limit: size,
    }),

  /** The oldest first. */
  getChatsAfter: (sessionId: string, row: ChatRow, size: number): Promise<ChatRow[]> =>
    select(sessionId, { where: isPlaced('>'), args: placeOf(row), orderBy: oldestFirst, limit: size }),

  /** What was stored after the message with that row id, whenever it was written; in the order of arrival. */
  getChatsArrivedAfter: (sessionId: string, rowId: number): Promise<ChatRow[]> =>
    select(sessionId, { where: 'c.id > ?', args: [rowId], orderBy: 'c.id' }),

  /** The row ids of the messages that were stored first and last; both 0 when there is none. */
  async getArrivals(sessionId: string): Promise<{ first: number; last: number }> {
    const { database, table } = await openConversation(sessionId)
    const { rows } = await database.rawRows(
      `SELECT (SELECT MIN(id) FROM ${table}), (SELECT MAX(id) FROM ${table})`,
    )
    const [first, last] = rows[0]!
    return { first: Number(first), last: Number(last) }
  },

  getUnsentChats: (sessionId: string): Promise<ChatRow[]> => select(sessionId, unsentMessages),

  /** How many messages there are from the first to the last, both included. */
  countBetweenChatData(sessionId: string, first: ChatRow, last: ChatRow): Promise<number> {
    const place = `(SELECT created_at, id FROM ${tableOf(sessionId)} WHERE chat_id = ?)`
    return countChats(sessionId, `(created_at, id) >= ${place} AND (created_at, id) <= ${place}`, [
      first.chat.id,
      last.chat.id,
    ])
  },

  /** For a message that is known to be stored: fails when it isn't. */
  async queryChatDataByChatId(sessionId: string, chatId: string): Promise<ChatRow> {
    const [found] = await select(sessionId, {
      where: 'c.chat_id = ?',
      args: [chatId],
      orderBy: latestArrivalFirst,
    })
    if (!found) throw new Error(`No message ${chatId}`)
    return found
  },

  // The pages of a search go back in the order of arrival. The cursor is the last message already shown, or ''.

  queryChatDataByChatTypes: (
    sessionId: string,
    types: ChatType[],
    cursor: string,
    size: number,
  ): Promise<ChatRow[]> => selectBefore(sessionId, cursor, { where: ofTypes(types), limit: size }),

  queryChatDataByUser: (sessionId: string, userId: string, cursor: string): Promise<ChatRow[]> =>
    selectBefore(sessionId, cursor, {
      where: `${ofTypes(membersTypes)} AND c.sender_id = ?`,
      args: [userId],
      limit: memberPageSize,
    }),

  queryChatDataByKeyInSession: (
    sessionId: string,
    key: string,
    cursor: string,
    size = keyPageSize,
  ): Promise<ChatRow[]> => selectBefore(sessionId, cursor, { ...containsKey(key), limit: size }),
}
