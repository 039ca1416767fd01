import type { Statement } from '../../channel/phone'
import { Chat } from '../../model/chat'
import type { DataKey } from '../../model/json'
import { generateMd5 } from '../../utils/md5'
import type { Database, Row } from '../database/database'
import { deletedMessages } from './deleted_messages'
import { getDb, onceForEach } from '../database/open_database'
import { type Columns, RecordTable } from '../database/record_table'

/**
 * An open conversation asks for all rows above the last id that it knows. A new row that got the id of a deleted one
 * would never be shown.
 */
const arrivalNumber = 'INTEGER PRIMARY KEY AUTOINCREMENT'

/** As a column is called: `at_users` for `atUsers`. */
type SnakeCase<Name extends string> = Name extends `${infer First}${infer Rest}`
  ? `${First extends Lowercase<First> ? First : `_${Lowercase<First>}`}${SnakeCase<Rest>}`
  : ''

/** People and groups lie in tables of their own. A part without a column would be lost, so it doesn't compile. */
type MessageColumn = SnakeCase<Exclude<DataKey<Chat>, 'id' | 'sender' | 'chatUser' | 'chatGroup'>>

/** Each conversation has a table of its own. */
const conversationTable = (name: string) =>
  new RecordTable(
    name,
    Chat,
    {
      chat_id: ['id', 'TEXT UNIQUE'],
      session_id: 'TEXT',
      session_type: 'INTEGER',
      sender_id: ['', 'TEXT'],
      is_read: ['', 'INTEGER'],
      is_played: ['', 'INTEGER'],
      send_state: ['', 'INTEGER'],
      chat_type: 'INTEGER',
      content: 'TEXT',
      audio: 'JSON',
      media: 'JSON',
      video: 'JSON',
      image: 'JSON',
      at_users: 'TEXT',
      like_count: 'INTEGER',
      expiration: 'INTEGER',
      created_at: 'INTEGER',
      updated_at: 'INTEGER',
      deleted_at: 'INTEGER',
    } satisfies Columns & Record<MessageColumn, Columns[string]>,
    arrivalNumber,
  )

/** How messages lie in the columns of any conversation's table. */
export const messageColumns = conversationTable('')

/** Kept, because a hash takes longer than the rest of many a query's text. */
const names = new Map<string, string>()
const sessionIds = new Map<string, string>()

export function tableOf(sessionId: string): string {
  const known = names.get(sessionId)
  if (known) return known
  const name = `chat${generateMd5(sessionId)}`
  names.set(sessionId, name)
  sessionIds.set(name, sessionId)
  return name
}

/** Of the tables that `tableOf` has named. */
export const sessionsOf = (tables: Iterable<string>): string[] =>
  [...tables].flatMap(table => sessionIds.get(table) ?? [])

const isConversation = (table: string) =>
  table.includes('chat') && table !== 'chat_group' && table !== 'chat_group_remark'

/**
 * With 100,000 messages each of these questions would read the whole table: the newest page, what is unread, what
 * hasn't been sent. The last two indexes are nearly always empty.
 */
const indexes = {
  time: '(created_at)',
  unread: '(created_at) WHERE is_read = 0',
  unsent: '(created_at) WHERE send_state <> 0',
}

const createIndexes = (table: string, isMissing = (_name: string) => true): Statement[] =>
  Object.entries(indexes)
    .map(([name, rows]) => ({ name: `${table}_${name}`, rows }))
    .filter(({ name }) => isMissing(name))
    .map(({ name, rows }) => ({ sql: `CREATE INDEX IF NOT EXISTS ${name} ON ${table} ${rows}` }))

const createStatements = (table: string): Statement[] => [
  conversationTable(table).create,
  ...createIndexes(table),
]

/**
 * The names of all conversations' tables, in the order of their creation. Only this module creates these tables, and
 * nobody drops them: each database is asked once.
 */
export const getTables = onceForEach(async (database): Promise<Set<string>> => {
  const rows = await database.query('sqlite_master', { columns: ['name'], where: "type = 'table'" })
  return new Set(rows.map(({ name }) => String(name)).filter(isConversation))
})

/** Gives the tables that an earlier version of the app has made the columns and indexes that they lack. */
export async function updateTables(): Promise<void> {
  const database = getDb()
  const [columns, known] = await database.run([
    {
      sql: `SELECT t.name, json_group_array(c.name) FROM sqlite_master AS t, pragma_table_info(t.name) AS c
        WHERE t.type = 'table' GROUP BY t.name`,
    },
    { sql: "SELECT name FROM sqlite_master WHERE type = 'index'" },
  ])
  const columnsOf = new Map(columns!.rows.map(([table, names]) => [table, String(names)]))
  const indexNames = new Set(known!.rows.flat())
  const statements = [...(await getTables(database))].flatMap(table => [
    ...conversationTable(table).addMissing(new Set(JSON.parse(columnsOf.get(table)!) as string[])),
    ...createIndexes(table, name => !indexNames.has(name)),
  ])
  await database.batch(statements)
}

/** The ids of the sessions that have a table; the others have no messages. */
export async function withTables(database: Database, sessions: Row[]): Promise<string[]> {
  const tables = await getTables(database)
  return sessions.map(({ session_id }) => String(session_id)).filter(id => tables.has(tableOf(id)))
}

/** SQLite takes up to 500 queries in a union. */
const tablesInUnion = 100

/**
 * One question to many conversations as a few queries, whose rows begin with their table's `place` in
 * `tables`. `select` names its columns. A statement for each would take several times as long to prepare, and not stay
 * prepared.
 */
export function unionsOver(tables: string[], select: (table: string) => string): string[] {
  const queries = tables.map((table, place) => `SELECT ${place} AS place, * FROM (${select(table)})`)
  return Array.from({ length: Math.ceil(queries.length / tablesInUnion) }, (_, index) =>
    queries.slice(index * tablesInUnion, (index + 1) * tablesInUnion).join(' UNION ALL '),
  )
}

/** The database with the tables of these conversations in it, and what was deleted. Use it for the whole operation. */
export async function openConversations(sessionIds: string[]): Promise<Database> {
  const database = await deletedMessages.open()
  const tables = await getTables(database)
  const missing = [...new Set(sessionIds.map(tableOf))].filter(table => !tables.has(table))
  await database.batch(missing.flatMap(createStatements))
  for (const table of missing) tables.add(table)
  return database
}

export async function openConversation(sessionId: string) {
  return { database: await openConversations([sessionId]), table: tableOf(sessionId) }
}

/** Those that hold a message of which this is true. */
export async function tablesWith(database: Database, condition: string): Promise<string[]> {
  const tables = [...(await getTables(database))]
  const questions = unionsOver(tables, table => `SELECT 1 FROM ${table} WHERE ${condition} LIMIT 1`)
  const found = await database.run(questions.map(sql => ({ sql })))
  return found.flatMap(({ rows }) => rows.map(([place]) => tables[Number(place)]!))
}
