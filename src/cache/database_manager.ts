import { phone } from '../channel/phone'
import { account } from '../model/account'
import type { User } from '../model/user'
import { PreferenceData } from '../utils/preferences'
import { Database } from './database'
import { getDb, queryDataToObjectMaps, setDb } from './open_database'

/** Marks a file whose tables have been set up. */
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

let openUserId: string | undefined
let lastChange: Promise<unknown> = Promise.resolve()

/** Opening and closing run one after another, in the order of their calls. */
function inTurn(change: () => Promise<void>): Promise<void> {
  const turn = lastChange.then(change)
  lastChange = turn.catch(() => {})
  return turn
}

async function close() {
  if (openUserId === undefined) return
  const database = getDb()
  openUserId = undefined
  setDb(undefined)
  await database.close()
}

async function open(user: User) {
  if (openUserId !== user.id) {
    await close()
    setDb(new Database(await phone().openDatabase(`db${user.id}.db`)))
    openUserId = user.id
  }
  try {
    await setUp(user)
  } catch (error) {
    await close()
    throw error
  }
}

async function setUp(_user: User) {
  const [version] = await getDb().rawQuery('PRAGMA user_version')
  // Browsers may drop the database and keep the preferences, which then claim that everything has been fetched.
  if (version!.user_version === 0) for (const flag of fetchedIntoDatabase) flag.reset()
  await getDb().execute(`PRAGMA user_version = ${schemaVersion}`)
}

/**
 * Opens and closes the one database of the signed-in user. Stores import `getDb` and `queryDataToObjectMaps` from
 * `./open_database`, since this module needs the stores.
 */
export const DatabaseManager = {
  /** Opens the user's file, whose rows are as he left them, and makes the core tables. */
  init: (user: User): Promise<void> => inTurn(() => open(user)),

  /** Forgets what the stores hold in memory and closes the file. Until the next `init` every store fails. */
  clean(): Promise<void> {
    account.userRemarks.clear()
    account.chatGroupRemarks.clear()
    return inTurn(close)
  },

  getDb,
  queryDataToObjectMaps,
}
