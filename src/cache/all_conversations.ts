import { account } from '../model/account'
import type { Chat } from '../model/chat'
import type { ChatGroup } from '../model/chat_group'
import { type ChatType, chatTypesThat } from '../model/enum/chat_type'
import { SessionType } from '../model/enum/enums'
import type { Session } from '../model/session'
import { SimpleUser } from '../model/user'
import { cachedMedia, DirectoryInfo } from '../utils/directory_info'
import { ChatGroupCache } from './chat_group_cache'
import { type ChatRow, latestArrivalFirst, readTable } from './chat_rows'
import { containsKey, ofTypes } from './chat_search'
import { getTables, tableOf, withTables } from './conversation_tables'
import type { Database } from './database'
import { getDb } from './open_database'
import { oneOf } from './record_table'
import { loadSessionRows, readSessions } from './session_rows'
import { sessions } from './session_table'
import { findUnsentFiles } from './unsent_files'
import { UserCache } from './user_cache'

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

type Message = Parameters<typeof cachedMedia>[0]
type Files = Message['audio'] & Message['image'] & Message['video']

const cacheSizeOf = (message: Message, sizes: Map<string, number>) =>
  cachedMedia(message).reduce((total, url) => total + (sizes.get(DirectoryInfo.cacheFilePath(url)) ?? 0), 0)

/** By column, what names a file in it. */
const fileNames: Record<string, (keyof NonNullable<Files>)[]> = {
  audio: ['audioPath'],
  image: ['largePath', 'mediumPath'],
  video: ['videoPath', 'coverLargePath', 'coverMediumPath'],
}
const fileColumns = Object.entries(fileNames).flatMap(([column, names]) =>
  names.map(name => `json_extract(NULLIF(${column}, ''), '$.${name}') AS ${name}`),
)

/** The sizes of their files, by row id. Making records of all messages would take ten times as long. */
async function messagesWithFiles(database: Database, table: string, sizes: Map<string, number>) {
  const rows = await database.query(`${table} AS c`, {
    columns: ['id', 'chat_type AS chatType', ...fileColumns],
    where: ofTypes(cachedTypes),
  })
  const found = new Map<number, number>()
  for (const row of rows) {
    const files = row as unknown as Files
    const chatType = Number(row.chatType)
    const size = cacheSizeOf({ chatType, audio: files, image: files, video: files }, sizes)
    if (size) found.set(Number(row.id), size)
  }
  return found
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
    // One after another: whoever opens a conversation meanwhile waits for one only.
    for (const table of await getTables(database)) {
      const found = await messagesWithFiles(database, table, sizes)
      if (!found.size) continue
      const ids = oneOf('c.id', [...found.keys()])
      const [chats] = await readTable(database, table, { ...ids, orderBy: latestArrivalFirst })
      if (!chats!.length) continue
      const cacheChatsSize = new Map(chats!.map(({ chat, rowId }) => [chat.id, found.get(rowId)!]))
      const cacheSize = [...cacheChatsSize.values()].reduce((total, size) => total + size, 0)
      result.push({
        cacheSize,
        cacheChatsSize,
        chats: chats!,
        table,
        ...(await partnerOf(chats![0]!.chat)),
      })
    }
    return result
  },
}
