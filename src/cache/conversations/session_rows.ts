import type { SqlValue, Statement, StatementResult } from '../../channel/phone'
import { SessionType } from '../../model/enum/enums'
import { Session } from '../../model/session'
import { SimpleUser } from '../../model/user'
import { ChatGroupCache } from '../groups/chat_group_cache'
import { newestFirst, readMessages, withPeople } from './chat_rows'
import { unreadMention } from './unread_messages'
import { getTables, messageColumns, tableOf, unionsOver } from './conversation_tables'
import { type Database, type Query, type Row, selectStatement } from '../database/database'
import { queryDataToObjectMaps } from '../database/open_database'
import { oneOf } from '../database/record_table'
import { UserCache } from '../people/user_cache'

interface StoredSession {
  session: Row
  chat_user: Row
  chat_group: Row
}

/** What the database tells about some conversations, before it is made into records. */
export interface SessionRows {
  sessions: StoredSession[]
  members: StatementResult
  /** By table: the newest message. */
  newest: Map<string, StatementResult>
  /** By table: the counts of unread messages and mentions. */
  counts: Map<string, StatementResult>
}

const joined = `SELECT '' AS session, s.*, '' AS chat_user, u.*, '' AS chat_group, g.* FROM session AS s
  LEFT JOIN user AS u ON s.session_id = u.user_id
  LEFT JOIN chat_group AS g ON s.session_id = g.chat_group_id`

/** The pictures of a group need no more. */
const memberColumns = ['user_id', 'user_type', 'user_name', 'avatar_thumbnail']

const readMember = ([id, userType, name, avatarThumbnail]: SqlValue[]) =>
  SimpleUser.fromJson({ id, userType, name, avatarThumbnail })

const readGroup = (row: Row) => ChatGroupCache.toObject(row)

const columns = messageColumns.columnNames.join(', ')

const selectNewest = (tables: string[]): Statement[] =>
  unionsOver(tables, table => `SELECT ${columns} FROM ${table} AS c ORDER BY ${newestFirst} LIMIT 1`).map(
    messages => ({ sql: withPeople(messages) }),
  )

/** A row for each conversation that has unread messages: its place, their number, and that of the mentions. */
function countUnread(tables: string[]): Statement[] {
  const { where, args } = unreadMention()
  return unionsOver(tables, table => `SELECT is_read, at_users FROM ${table} WHERE is_read = 0`).map(
    unread => ({
      sql: `SELECT place, COUNT(*), COUNT(CASE WHEN ${where} THEN 1 END) FROM (${unread}) GROUP BY place`,
      args,
    }),
  )
}

/** The rows of such unions by their table, each as a result of its own. */
const byTable = (tables: string[], results: StatementResult[]) =>
  new Map(
    results.flatMap(result => {
      const place = result.columns.indexOf('place')
      return result.rows.map((row): [string, StatementResult] => [
        tables[Number(row[place])]!,
        { ...result, rows: [row] },
      ])
    }),
  )

/** All conversations, or some, in two trips to SQLite. */
export async function loadSessionRows(
  database: Database,
  { where = '1', args }: Pick<Query, 'where' | 'args'> = {},
): Promise<SessionRows> {
  const [found, known] = await Promise.all([
    database.rawRows(`${joined} WHERE ${where} ORDER BY s.updated_at DESC, s.id DESC`, args),
    getTables(database),
  ])
  const sessions = queryDataToObjectMaps(['session', 'chat_user', 'chat_group'], found)
  const wanted = new Set(sessions.map(({ session }) => tableOf(String(session.session_id))))
  // In an order that no message changes: the statements stay prepared.
  const tables = [...wanted].filter(table => known.has(table)).toSorted()
  const areMembers = oneOf(
    'user_id',
    sessions.flatMap(({ chat_group }) => readGroup(chat_group).headerMemberIds),
  )
  const newest = selectNewest(tables)
  const [members, ...results] = await database.run([
    selectStatement('user', { columns: memberColumns, ...areMembers }),
    ...newest,
    ...countUnread(tables),
  ])
  return {
    sessions,
    members: members!,
    newest: byTable(tables, results.slice(0, newest.length)),
    counts: byTable(tables, results.slice(newest.length)),
  }
}

/** Makes new records each time: who gets them may change them. */
export function readSessions({ sessions, members, newest, counts }: SessionRows): Session[] {
  const memberById = new Map(members.rows.map(row => [String(row[0]), readMember(row)]))
  return sessions.map(stored => {
    const { session_id, session_type, created_at, updated_at, deleted_at } = stored.session
    const session = Session.fromJson({
      sessionId: session_id,
      sessionType: session_type,
      createdAt: created_at,
      updatedAt: updated_at,
      deletedAt: deleted_at,
    })
    session.rowId = Number(stored.session.id)
    if (session.sessionType === SessionType.User)
      session.chatUser = UserCache.toSimpleObject(stored.chat_user)
    if (session.sessionType === SessionType.Group) {
      const group = readGroup(stored.chat_group)
      group.headerMembers = group.headerMemberIds.flatMap(id => memberById.get(id) ?? [])
      session.chatGroup = group
    }
    const table = tableOf(session.sessionId)
    const message = newest.get(table)
    if (message) addLatestMessage(session, message, counts.get(table))
    return session
  })
}

function addLatestMessage(session: Session, messages: StatementResult, counts?: StatementResult) {
  const { chatGroup } = session
  const [latest] = readMessages(messages, chatGroup)
  if (!latest) return
  const [, unread = 0, mentions] = counts?.rows[0] ?? []
  // A group that isn't stored has no id, and names nobody.
  session.latestMsg =
    latest.chatContentPrefix(chatGroup?.id ? chatGroup : undefined) + latest.chat.chatContent
  session.latestSenderId = latest.chat.sender?.id ?? ''
  session.unreadMsgNum = Number(unread)
  if (mentions) session.tips = `${mentions}条消息@你 `
}
