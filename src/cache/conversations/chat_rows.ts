import type { SqlValue, Statement, StatementResult } from '../../channel/phone'
import type { Chat } from '../../model/chat'
import type { ChatGroup } from '../../model/chat_group'
import { ChatData, ChatDataState } from '../../model/chat_data'
import { SessionType } from '../../model/enum/enums'
import { SimpleUser } from '../../model/user'
import { ChatGroupCache } from '../groups/chat_group_cache'
import { messageColumns } from './conversation_tables'
import { type Database, type Row, toRows, type Values } from '../database/database'
import { queryDataToObjectMaps } from '../database/open_database'

/** A stored message, never a line between messages. */
export type ChatRow = ChatData & { chat: Chat }

/** Which messages of a conversation are wanted. Columns are those of `c`. */
export interface Selection {
  where?: string
  args?: SqlValue[]
  orderBy: string
  limit?: number
}

// The row id decides between messages of the same second: an answer arrives after its question. So what two people say
// within one second can stand in either order on their phones; a server's ids tell no order that both could go by.
export const newestFirst = 'c.created_at DESC, c.id DESC'
export const oldestFirst = 'c.created_at, c.id'
export const latestArrivalFirst = 'c.id DESC'

/** The user's messages that the server hasn't confirmed, the newest first, without those deleted on this phone. */
export const unsentMessages: Selection = {
  where: `c.send_state <> ${ChatDataState.Sent} AND c.deleted_at = 0`,
  orderBy: newestFirst,
}

const personColumns = (alias: string) =>
  ['user_id', 'user_type', 'user_name', 'avatar_thumbnail'].map(column => `${alias}.${column}`).join(', ')

/**
 * Adds their people to the messages that a query gives, in the form that `readMessages` reads. Not materialized, a
 * union would have both joins prepared for each of its parts.
 */
export const withPeople = (messages: string) =>
  `WITH c AS MATERIALIZED (${messages})
    SELECT '' AS chat, c.*, '' AS sender, ${personColumns('s')}, '' AS chat_user, ${personColumns('u')}
    FROM c
    LEFT JOIN user AS s ON s.user_id = c.sender_id
    LEFT JOIN user AS u ON u.user_id = c.session_id`

/** People are only looked up for the messages that the limit lets through. */
export function selectMessages(table: string, selection: Selection): Statement {
  const { where = '1', args, orderBy, limit = -1 } = selection
  const messages = `SELECT * FROM ${table} AS c WHERE ${where} ORDER BY ${orderBy} LIMIT ${limit}`
  return { sql: `${withPeople(messages)} ORDER BY ${orderBy}`, args }
}

/** The messages of a group conversation share their group. */
export function readMessages(result: StatementResult, chatGroup: ChatGroup | undefined): ChatRow[] {
  return queryDataToObjectMaps(['chat', 'sender', 'chat_user'], result).map(row => {
    const chat = messageColumns.toObject(row.chat)
    chat.sender = toPerson(row.sender, row.chat.sender_id)
    if (chat.sessionType === SessionType.User) chat.chatUser = toPerson(row.chat_user, row.chat.session_id)
    if (chat.sessionType === SessionType.Group) chat.chatGroup = chatGroup
    const message = ChatData.message(chat, row.chat.send_state as ChatDataState, row.chat.is_played !== 0)
    message.rowId = Number(row.chat.id)
    return message
  })
}

/** Reads messages and their group in one trip to SQLite, a list for each selection. */
export async function readTable(
  database: Database,
  table: string,
  ...selections: Selection[]
): Promise<ChatRow[][]> {
  const [groups, ...messages] = await database.run([
    { sql: `SELECT * FROM chat_group WHERE chat_group_id = (SELECT session_id FROM ${table} LIMIT 1)` },
    ...selections.map(selection => selectMessages(table, selection)),
  ])
  const [group] = toRows(groups!)
  const chatGroup = group && ChatGroupCache.toObject(group)
  return messages.map(result => readMessages(result, chatGroup))
}

/** A person who isn't stored is at least known by his id. */
function toPerson(row: Row, id: SqlValue | undefined): SimpleUser {
  return SimpleUser.fromJson({
    id,
    userType: row.user_type,
    name: row.user_name,
    avatarThumbnail: row.avatar_thumbnail,
  })
}

export interface LocalState {
  isRead: boolean
  isPlayed: boolean
  state: ChatDataState
}

export const toMap = (chat: Chat, { isRead, isPlayed, state }: LocalState): Values => ({
  ...messageColumns.toMap(chat),
  sender_id: chat.sender?.id ?? null,
  is_read: isRead,
  is_played: isPlayed,
  send_state: state,
})
