import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import type { ChatGroup } from '../../model/chat_group'
import { type ChatType, chatTypesThat } from '../../model/enum/chat_type'
import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import { SimpleUser } from '../../model/user'
import { cachedMedia, DirectoryInfo } from '../../utils/directory_info'
import { ChatGroupCache } from '../groups/chat_group_cache'
import { type ChatRow, latestArrivalFirst, readTable } from './chat_rows'
import { containsKey, ofTypes } from './chat_search'
import { getTables, tableOf, unionsOver, withTables } from './conversation_tables'
import type { Database } from '../database/database'
import { getDb } from '../database/open_database'
import { oneOf } from '../database/record_table'
import { loadSessionRows, readSessions } from './session_rows'
import { sessions } from './session_table'
import { findUnsentFiles } from './unsent_files'
import { UserCache } from '../people/user_cache'

const cachedTypes = chatTypesThat(({ holds }) => holds !== undefined && holds !== 'text')

/** Conversations in one trip to SQLite. Another key, or another screen, waits for no more. */
const searchedAtOnce = 10

/** What one conversation keeps in the file cache. Sizes are in bytes. */
export interface ChatSessionCache {
  cacheSize: number
  /** By message id. */
  cacheChatsSize: Map<string, number>
  chats: ChatRow[]
  table: string
  chatUser?: SimpleUser
  chatGroup?: ChatGroup
}

/** One listing tells all sizes; asking for each file would open thousands. */
async function cachedFileSizes(): Promise<Map<string, number>> {
  const [files, unsent] = await Promise.all([DirectoryInfo.cachedFiles(), allConversations.getUnsentFiles()])
  return new Map(files.filter(({ path }) => !unsent.has(path)).map(({ path, size }) => [path, size]))
}

const cacheSizeOf = (chat: Chat, sizes: Map<string, number>) =>
  cachedMedia(chat).reduce((total, url) => total + (sizes.get(DirectoryInfo.cacheFilePath(url)) ?? 0), 0)

/** What names a file, by the column in which it stands. */
const fileNames = {
  audio: ['audioPath'],
  image: ['largePath', 'mediumPath'],
  video: ['videoPath', 'coverLargePath', 'coverMediumPath'],
}
const filesOf = Object.entries(fileNames).flatMap(([column, names]) =>
  names.map(name => `json_extract(NULLIF(c.${column}, ''), '$.${name}')`),
)

/** Conversations in one trip to SQLite, which holds up whoever opens one meanwhile. */
const cleanedAtOnce = 5

/**
 * The row ids of the messages that may have files in the cache, by table. SQLite sorts out the others, as a page would
 * take many times as long to read them. What isn't the plain key of an object may be the address of one.
 */
async function* messagesWithFiles(database: Database, sizes: Map<string, number>) {
  const keys = [...sizes.keys()].map(path => path.slice(DirectoryInfo.mCachePath.length + 1))
  const isCached = filesOf.map(
    file => `${file} IN (SELECT key FROM cached_file) OR ${file} GLOB '*[^-_./0-9A-Za-z]*'`,
  )
  await database.batch([
    { sql: 'CREATE TEMP TABLE IF NOT EXISTS cached_file (key TEXT PRIMARY KEY) WITHOUT ROWID' },
    { sql: 'DELETE FROM cached_file' },
    { sql: 'INSERT OR IGNORE INTO cached_file SELECT value FROM json_each(?)', args: [JSON.stringify(keys)] },
  ])
  const tables = [...(await getTables(database))]
  while (tables.length) {
    const asked = tables.splice(0, cleanedAtOnce)
    const [question] = unionsOver(
      asked,
      table => `SELECT c.id FROM ${table} AS c WHERE ${ofTypes(cachedTypes)} AND (${isCached.join(' OR ')})`,
    )
    const { rows } = await database.rawRows(question!)
    for (const [place, table] of asked.entries()) {
      const ids = rows.filter(row => row[0] === place).map(([, id]) => id!)
      if (ids.length) yield { table, ids }
    }
  }
}

async function partnerOf(chat: Chat): Promise<Pick<ChatSessionCache, 'chatUser' | 'chatGroup'>> {
  if (chat.sessionType === Number(SessionType.Group))
    return { chatGroup: await ChatGroupCache.queryById(chat.getSessionId()) }
  if (chat.sessionType !== Number(SessionType.User)) return {}
  const user = await UserCache.queryUser(chat.getSessionId())
  return user ? { chatUser: SimpleUser.fromUser(user) } : {}
}

/** What looks through the messages of all conversations. */
export const allConversations = {
  /**
   * The conversations with messages that contain the key, and how many, as they are found in the order of the list. All
   * of them can take seconds: whoever has found enough stops. With 0 that is after the last.
   */
  async *findKeyInAllSessions(key: string, { maxCount = 0 } = {}): AsyncGenerator<Map<Session, number>> {
    const database = await sessions.open()
    const rows = await database.query('session', { orderBy: 'updated_at DESC, id DESC' })
    const ids = await withTables(database, rows)
    const { where, args } = containsKey(key)
    let wanted = maxCount || ids.length
    while (wanted && ids.length) {
      const asked = ids.splice(0, searchedAtOnce)
      const answers = await database.run(
        asked.map(id => ({ sql: `SELECT COUNT(*) FROM ${tableOf(id)} AS c WHERE ${where}`, args })),
      )
      const counts = new Map(asked.map((id, index) => [id, Number(answers[index]!.rows[0]![0])]))
      const found = asked.filter(id => counts.get(id)).slice(0, wanted)
      if (!found.length) continue
      wanted -= found.length
      const foundSessions = readSessions(await loadSessionRows(database, oneOf('s.session_id', found)))
      yield new Map(foundSessions.map(session => [session, counts.get(session.sessionId)!]))
    }
  },

  async countChatDataByKeyInAllSessions(
    key: string,
    limit?: { maxCount?: number },
  ): Promise<Map<Session, number>> {
    const found = new Map<Session, number>()
    for await (const counts of allConversations.findKeyInAllSessions(key, limit))
      for (const [session, count] of counts) found.set(session, count)
    return found
  },

  async queryChatDataCacheByChatTypes(table: string, types: ChatType[]): Promise<ChatRow[]> {
    const [chats] = await readTable(getDb(), table, { where: ofTypes(types), orderBy: latestArrivalFirst })
    return chats!
  },

  /** What a cleaning must leave. */
  getUnsentFiles: (): Promise<Set<string>> => findUnsentFiles(account.loginUserId, getDb()),

  getChatCleanCacheSize: async (chat: Chat): Promise<number> => cacheSizeOf(chat, await cachedFileSizes()),

  /** For each conversation that has any: the messages with cached files, the last one first. */
  async getAllChatSessionCache(): Promise<ChatSessionCache[]> {
    const database = getDb()
    const sizes = await cachedFileSizes()
    const result: ChatSessionCache[] = []
    for await (const { table, ids } of messagesWithFiles(database, sizes)) {
      const [rows] = await readTable(database, table, { ...oneOf('c.id', ids), orderBy: latestArrivalFirst })
      const cacheChatsSize = new Map<string, number>()
      for (const { chat } of rows!) {
        const size = cacheSizeOf(chat, sizes)
        if (size) cacheChatsSize.set(chat.id, size)
      }
      const chats = rows!.filter(({ chat }) => cacheChatsSize.has(chat.id))
      if (!chats.length) continue
      const cacheSize = [...cacheChatsSize.values()].reduce((total, size) => total + size, 0)
      result.push({ cacheSize, cacheChatsSize, chats, table, ...(await partnerOf(chats[0]!.chat)) })
    }
    return result
  },
}
