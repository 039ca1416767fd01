import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import type { ChatType } from '../../model/enum/chat_type'
import type { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import { latestOnly } from '../../utils/latest_only'
import { chatStore } from './chat_store'
import { ChangedTables, noteTable } from '../database/changed_conversations'
import { sessionsOf, tableOf } from './conversation_tables'
import {
  checkGroup,
  followGroups,
  groupChecked,
  noteChange,
  removeLoginUser,
} from '../groups/chat_group_check'
import { storePushedChats } from './pushed_messages'
import { oneOf } from '../database/record_table'
import { loadSessionRows, readSessions } from './session_rows'
import { sessions, writeSession } from './session_table'
import { countUnread } from './unread_counts'
import { countChats, isUnread } from './unread_messages'

/** The list is asked for after every change, often by several at once. */
const loadAllRows = latestOnly(async () => loadSessionRows(await sessions.open()))

/** The conversations. What a row of the list shows is put together from messages, people and groups when it is read. */
export const SessionCache = {
  async createTableIfNotExists(): Promise<void> {
    await sessions.open()
  },

  /** Puts a conversation into the list, or moves it to the time of its newest message. */
  insertOrUpdateSession: (sessionId: string, type: SessionType): Promise<void> =>
    writeSession(sessionId, type),

  /** The one with the newest message first. */
  getSessions: async (): Promise<Session[]> => readSessions(await loadAllRows()),

  /** The ids of all, the one with the newest message first. */
  async getSessionIds(): Promise<string[]> {
    const database = await sessions.open()
    const rows = await database.query('session', {
      columns: ['session_id'],
      orderBy: 'updated_at DESC, id DESC',
    })
    return rows.map(({ session_id }) => String(session_id))
  },

  /** Some of them, in that order. All can take SQLite a hundred times as long. */
  getSessionsByIds: async (ids: string[]): Promise<Session[]> =>
    readSessions(await loadSessionRows(await sessions.open(), oneOf('s.session_id', ids))),

  /** Follows which conversations have changed in the store, whoever has changed them. */
  followChanges() {
    const tables = new ChangedTables()
    return { take: () => sessionsOf(tables.take()), end: () => tables.end() }
  },

  /** Only finds a conversation whose person or group is stored. */
  async querySessionById(sessionId: string): Promise<Session | undefined> {
    const only = { where: 'u.user_id = ?1 OR g.chat_group_id = ?1', args: [sessionId] }
    const [session] = readSessions(await loadSessionRows(await sessions.open(), only))
    return session
  },

  async inertPushChat(chat: Chat): Promise<void> {
    await storePushedChats([chat])
  },

  /**
   * Stores many pushed messages at once, which is far faster than one by one. Gives the kinds of those that were
   * stored before, by message id; a recalled one stays recalled.
   */
  inertPushChats: (chats: Chat[]): Promise<Map<string, ChatType>> => storePushedChats(chats),

  checkNeedUpdateChatGroupInfo: (
    groupId: string,
    membersVersion: string,
    managersVersion: string,
    nicknamesVersion: string,
  ): Promise<void> => checkGroup(groupId, { membersVersion, managersVersion, nicknamesVersion }),

  /** As `checkNeedUpdateChatGroupInfo`, which it doesn't wait for. */
  noteChatGroupChange: noteChange,

  groupChecked,

  followGroups,

  removeLoginUserFromChatGroup: (groupId: string): Promise<void> => removeLoginUser(groupId),

  unreadSessionMessageCount: (sessionId: string): Promise<number> => countChats(sessionId, isUnread),

  /** In all conversations that may disturb. */
  async unreadSessionsMessageCount(): Promise<number> {
    const counts = await countUnread()
    const silenced = new Set(account.doNotDisturbIds.map(tableOf))
    let total = 0
    for (const [table, count] of counts) if (!silenced.has(table)) total += count
    return total
  },

  /** The messages stay. */
  async deleteSession(sessionId: string): Promise<void> {
    const database = await sessions.open()
    await database.delete('session', 'session_id = ?', [sessionId])
    noteTable(tableOf(sessionId))
  },

  async deleteSessionAndAllChats(sessionId: string): Promise<void> {
    await SessionCache.deleteSession(sessionId)
    await chatStore.deleteAllChat(sessionId)
  },

  setSessionUnread: (sessionId: string): Promise<void> => chatStore.setUnreadChat(sessionId),
}
