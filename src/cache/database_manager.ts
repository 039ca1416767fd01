import { phone } from '../channel/phone'
import { RelationType } from '../model/enum/enums'
import type { User } from '../model/user'
import { DirectoryInfo } from '../utils/directory_info'
import { isFull } from '../utils/full_phone'
import { showErrorSnackBar } from '../utils/message'
import { PreferenceData } from '../utils/preferences'
import { Turns } from '../utils/turns'
import { ChatGroupCache } from './groups/chat_group_cache'
import { ChatGroupRemarkCache } from './groups/chat_group_remark_cache'
import { CollectionCache } from './posts/collection_cache'
import { updateTables } from './conversations/conversation_tables'
import { damagedVersion, Database, isDamaged } from './database/database'
import { GroupCache } from './people/group_cache'
import { LikeCache } from './posts/like_cache'
import { MediaCache } from './posts/media_cache'
import { deleteAllCopies, deleteCopiesIn } from './conversations/message_files'
import { getDb, queryDataToObjectMaps, setDb } from './database/open_database'
import { SessionCache } from './conversations/session_cache'
import {
  forgetUnsentFiles,
  knowsOthers,
  noteAccount,
  noteUnsentFiles,
  unsentFilesOfOthers,
} from './conversations/unsent_files'
import { UserCache } from './people/user_cache'
import { UserRemarkCache } from './people/user_remark_cache'

/** Whose tables joins rely on; the others come with their first use. */
const coreStores = [
  ChatGroupCache,
  CollectionCache,
  GroupCache,
  LikeCache,
  MediaCache,
  SessionCache,
  UserCache,
  UserRemarkCache,
]

/** Marks a file whose tables have been set up. Whoever adds a column or an index to the conversations' raises it. */
const schemaVersion = 2

/** What has been fetched into the database; the other settings lie in the preferences. */
const fetchedIntoDatabase = [
  PreferenceData.isFriendsSync,
  PreferenceData.isFriendRemarksSync,
  PreferenceData.isGroupsSync,
  PreferenceData.isCollectionsSync,
  PreferenceData.isLikesSync,
  PreferenceData.isChatGroupRemarksSync,
]

/** Gives whether anything had been fetched. */
function forgetFetched(): boolean {
  const fetched = fetchedIntoDatabase.filter(flag => flag.getValue())
  for (const flag of fetched) flag.reset()
  return fetched.length > 0
}

let openUserId: string | undefined
/** Opening and closing run one after another, in the order of their calls. */
const turns = new Turns()

async function close() {
  if (openUserId === undefined) return
  const database = getDb()
  const userId = openUserId
  openUserId = undefined
  setDb(undefined)
  // A damaged file, or one that another window has by now, tells nothing any more.
  await noteUnsentFiles(userId, database).catch(() => {})
  await database.close()
}

const fileOf = (user: User) => `db${user.id}.db`

/** Neither a full phone nor a damaged file may lock the user out: each gets one remedy. */
async function open(user: User) {
  try {
    await openFile(user)
  } catch (error) {
    if (isFull(error)) await DirectoryInfo.makeRoom()
    else if (isDamaged(error)) await beginAnew(user)
    else throw error
    await openFile(user)
  }
}

/** The synchronisations fill the new file, but for the messages. */
async function beginAnew(user: User) {
  await phone().putDatabaseAside(fileOf(user))
  forgetFetched()
  showErrorSnackBar('本机的聊天记录已损坏，无法显示')
}

async function openFile(user: User) {
  if (openUserId !== user.id) {
    await close()
    setDb(new Database(await phone().openDatabase(fileOf(user))))
    openUserId = user.id
    noteAccount(user.id)
  }
  try {
    await setUp(user)
    getDb().isSound = true
  } catch (error) {
    await close()
    throw error
  }
}

/**
 * Fails if the file is really damaged: that costs the user his messages. An index alone can be made anew of them, and a
 * wrong one would be met again and again.
 */
async function examine() {
  await getDb()
    .execute('REINDEX')
    .catch(() => {})
  const [row] = await getDb().rawQuery('PRAGMA quick_check(1)')
  if (row!.quick_check !== 'ok') throw new Error(`SQLITE_CORRUPT: ${row!.quick_check}`)
}

async function setUp(user: User) {
  const [row] = await getDb().rawQuery('PRAGMA user_version')
  const version = row!.user_version
  if (version === damagedVersion) await examine()
  // Browsers may drop the database and keep the preferences, which then claim that everything has been fetched.
  if (version === 0 && forgetFetched()) showErrorSnackBar('浏览器已清除本机的聊天记录')
  await Promise.all(coreStores.map(store => store.createTableIfNotExists()))
  await UserCache.insertOrUpdateUser(user, RelationType.LoginUser)
  if (version === schemaVersion) return
  await updateTables()
  await getDb().execute(`PRAGMA user_version = ${schemaVersion}`)
}

async function deleteFilesOf(user: User) {
  const database = new Database(await phone().openDatabase(fileOf(user)))
  await deleteCopiesIn(database).finally(() => database.close())
}

/**
 * Opens and closes the one database of the signed-in user. Stores import `getDb` and `queryDataToObjectMaps` from
 * `./open_database`, since this module needs the stores.
 */
export const DatabaseManager = {
  /** Opens the user's file, whose rows are as he left them, and makes the core tables. */
  init: (user: User): Promise<void> => turns.take(() => open(user)),

  /** Forgets what the stores hold in memory and closes the file. Until the next `init` every store fails. */
  clean(): Promise<void> {
    for (const cache of [UserRemarkCache, ChatGroupRemarkCache, LikeCache, CollectionCache]) cache.clean()
    return turns.take(close)
  },

  /** Of an account that is no more, with the photos and voices of its conversations, and whatever he has picked. */
  delete: (user: User): Promise<void> =>
    turns.take(async () => {
      const isShared = openUserId !== undefined || knowsOthers(user.id)
      // A damaged file doesn't tell what it has left.
      await (isShared ? deleteFilesOf(user).catch(() => {}) : deleteAllCopies())
      forgetUnsentFiles(user.id)
      await phone().deleteDatabase(fileOf(user))
      // Whoever has signed in since works with files of his own.
      if (openUserId === undefined) await DirectoryInfo.cleanRunningCache(unsentFilesOfOthers(user.id))
    }),

  getDb,
  queryDataToObjectMaps,
}
