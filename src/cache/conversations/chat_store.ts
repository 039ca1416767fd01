import type { SqlValue, Statement } from '../../channel/phone'
import { Chat } from '../../model/chat'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { toMap } from './chat_rows'
import { getTables, openConversation, tableOf, unionsOver } from './conversation_tables'
import { insertStatement, updateStatement, type Values } from '../database/database'
import {
  deleteAllForGood,
  deleteAsWell,
  deletedMessages,
  deleteForGood,
  dropDeleted,
} from './deleted_messages'
import { deleteCopies, selectFiles } from './message_files'
import { getDb } from '../database/open_database'
import { oneOf } from '../database/record_table'

const ownMessage = (state: ChatDataState) => ({ isRead: true, isPlayed: true, state })

/**
 * Stores a pushed message in the place of an earlier copy, which stays read and played. A recalled message stays
 * recalled, and where it was written, in whatever order the message and its recall arrive.
 */
function pushStatement(table: string, chat: Chat): Statement {
  const row = toMap(chat, {
    isRead: chat.isSender && chat.chatType !== ChatType.System,
    isPlayed: chat.isSender,
    state: ChatDataState.Sent,
  })
  const { sql, args } = insertStatement(table, row)
  const kept = ['is_read', 'is_played', 'created_at']
  const told = Object.keys(row).filter(column => !kept.includes(column))
  const isRecalled = `chat_type = ${ChatType.Withdraw} AND excluded.chat_type <> ${ChatType.Withdraw}`
  const overwritten = told.map(column => `${column} = IIF(${isRecalled}, ${column}, excluded.${column})`)
  return {
    sql: `${sql} ON CONFLICT (chat_id) DO UPDATE SET
      created_at = MIN(created_at, excluded.created_at), ${overwritten.join(', ')}`,
    args,
  }
}

/** Stores pushed messages of one conversation, but for those that the user has deleted since they first came. */
export const pushStatements = (table: string, chats: Chat[]): Statement[] => [
  ...chats.map(chat => pushStatement(table, chat)),
  dropDeleted(
    table,
    chats.map(({ id }) => id),
  ),
]

/** Of a recalled message it stays known who wrote it, where and when. Nothing else outlasts the recall. */
const outlastsRecall = [
  'chat_id',
  'session_id',
  'session_type',
  'sender_id',
  'is_read',
  'is_played',
  'expiration',
  'created_at',
  'updated_at',
  'deleted_at',
]

function recalled(): Values {
  const notice = toMap(Chat.of({ chatType: ChatType.Withdraw }), ownMessage(ChatDataState.Sent))
  return Object.fromEntries(Object.entries(notice).filter(([column]) => !outlastsRecall.includes(column)))
}

/** The server's copy takes the place of the message that was being sent, which went by a temporary id. */
function sentStatements(table: string, chat: Chat, temporaryId: string): Statement[] {
  const row = { ...toMap(chat, ownMessage(ChatDataState.Sent)), deleted_at: 0 }
  const isStored = `EXISTS (SELECT 1 FROM ${table} WHERE chat_id = ?)`
  const isRecalled = `EXISTS (SELECT 1 FROM ${table} WHERE chat_id = ? AND chat_type = ${ChatType.Withdraw})`
  const replacement: Statement[] = [
    // Its recall, or a push of the same message, may have been faster than the reply.
    { sql: `DELETE FROM ${table} WHERE chat_id = ? AND ${isRecalled}`, args: [temporaryId, chat.id] },
    { sql: `DELETE FROM ${table} WHERE chat_id = ? AND ${isStored}`, args: [chat.id, temporaryId] },
  ]
  return [
    ...(chat.id === temporaryId ? [] : replacement),
    updateStatement(table, row, `chat_id = ? AND chat_type <> ${ChatType.Withdraw}`, [temporaryId]),
    // The user may have cleared the history meanwhile; the message was sent all the same.
    insertStatement(table, row, 'IGNORE'),
    // Unless he has deleted this very one.
    deleteAsWell(chat.id, temporaryId),
    dropDeleted(table, [chat.id]),
  ]
}

async function update(sessionId: string, change: string, where = '1', args: SqlValue[] = []) {
  const { database, table } = await openConversation(sessionId)
  await database.execute(`UPDATE ${table} SET ${change} WHERE ${where}`, args)
}

/** The tables that hold any of these messages, with the kind of each: mostly one, of a thousand. */
async function find(chatIds: string[]): Promise<{ table: string; chatType: SqlValue }[]> {
  const database = getDb()
  const tables = [...(await getTables(database))]
  const isOne = 'chat_id IN (SELECT value FROM json_each(?1))'
  const found = await database.run(
    unionsOver(tables, table => `SELECT chat_type FROM ${table} WHERE ${isOne}`).map(sql => ({
      sql,
      args: [JSON.stringify(chatIds.filter(Boolean))],
    })),
  )
  return found
    .flatMap(({ rows }) => rows)
    .map(([place, chatType]) => ({ table: tables[Number(place)]!, chatType: chatType! }))
}

/** What changes the stored messages. Fires no events: whoever changes something announces it. */
export const chatStore = {
  async createTableIfNotExists(sessionId: string): Promise<void> {
    await openConversation(sessionId)
  },

  /** Stores a message that is about to be sent; doing it again changes nothing. Gives its row id. */
  async insertChat(sessionId: string, chat: Chat): Promise<number> {
    const { database, table } = await openConversation(sessionId)
    const [, stored] = await database.run([
      insertStatement(table, toMap(chat, ownMessage(ChatDataState.Sending)), 'IGNORE'),
      { sql: `SELECT id FROM ${table} WHERE chat_id = ?`, args: [chat.id] },
    ])
    return Number(stored!.rows[0]![0])
  },

  async insertPushChat(chat: Chat): Promise<void> {
    const { database, table } = await openConversation(chat.getSessionId())
    await database.batch(pushStatements(table, [chat]))
  },

  /** Tells how the sending of a message ended. `chatId` is the id under which it is stored. */
  async updateChat(sessionId: string, state: ChatDataState, chat: Chat, chatId: string): Promise<void> {
    const { database, table } = await openConversation(sessionId)
    if (state === ChatDataState.Sent) return database.batch(sentStatements(table, chat, chatId))
    const row = { ...toMap(chat, ownMessage(state)), deleted_at: 0 }
    // What the server has taken can't fail any more.
    await database.update(table, row, `chat_id = ? AND send_state <> ${ChatDataState.Sent}`, [chatId])
  },

  /** Gives up on a message whose sending never ended. */
  updateChatState: (sessionId: string, chatId: string): Promise<void> =>
    update(
      sessionId,
      `send_state = ${ChatDataState.Failed}`,
      `chat_id = ? AND send_state <> ${ChatDataState.Sent}`,
      [chatId],
    ),

  updateChatPlayed: (sessionId: string, chatId: string): Promise<void> =>
    update(sessionId, 'is_played = 1', 'chat_id = ?', [chatId]),

  readAllChats: (sessionId: string): Promise<void> => update(sessionId, 'is_read = 1', 'is_read = 0'),

  /** Those that had arrived with that row id, and weren't written before `time`. "+" keeps to the index of the unread. */
  readChatsUpTo: (sessionId: string, rowId: number, time = 0): Promise<void> =>
    update(sessionId, 'is_read = 1', 'is_read = 0 AND +id <= ? AND created_at >= ?', [rowId, time]),

  readChatsInChatIds(sessionId: string, chatIds: string[]): Promise<void> {
    const { where, args } = oneOf('chat_id', chatIds)
    return update(sessionId, 'is_read = 1', where, args)
  },

  /** Marks the message that arrived last. */
  async setUnreadChat(sessionId: string): Promise<void> {
    await update(sessionId, 'is_read = 0', `id = (SELECT MAX(id) FROM ${tableOf(sessionId)})`)
  },

  /** Marks the message with the time of its deletion, in seconds. Its row stays, and is shown as deleted. */
  async deleteChat(sessionId: string, chatId: string, time: number): Promise<void> {
    const { database, table } = await openConversation(sessionId)
    await database.update(table, { deleted_at: time }, 'chat_id = ?', [chatId])
  },

  /** Removes the rows, and then the files, for which nobody has to wait. */
  async deleteChats(sessionId: string, chatIds: string[]): Promise<void> {
    const { database, table } = await openConversation(sessionId)
    const { where, args } = oneOf('chat_id', chatIds)
    const [files] = await database.run([selectFiles(table, where, args), ...deleteForGood(table, chatIds)])
    void deleteCopies(files!)
  },

  /** For good, and not too long ago. */
  async wasDeleted(chatId: string): Promise<boolean> {
    const database = await deletedMessages.open()
    const found = await database.query(deletedMessages.name, { where: 'message_id = ?', args: [chatId] })
    return found.length > 0
  },

  async deleteAllChat(sessionId: string): Promise<void> {
    const { database, table } = await openConversation(sessionId)
    const [files] = await database.run([selectFiles(table), ...deleteAllForGood(table)])
    void deleteCopies(files!)
  },

  /** Turns messages into recall notices, in whichever conversations they are. */
  async withdrawChats(chatIds: string[]): Promise<void> {
    const database = getDb()
    const tables = new Set((await find(chatIds)).map(({ table }) => table))
    const { where, args } = oneOf('chat_id', chatIds)
    await database.batch([...tables].map(table => updateStatement(table, recalled(), where, args)))
  },

  getAllChatTable: async (): Promise<string[]> => [...(await getTables(getDb()))],

  isChatExist: async (chatId: string): Promise<boolean> => (await find([chatId])).length > 0,

  isChatWithdraw: async (chatId: string): Promise<boolean> =>
    (await find([chatId]))[0]?.chatType === ChatType.Withdraw,
}
