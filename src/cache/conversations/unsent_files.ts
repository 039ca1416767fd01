import { cachedMedia, DirectoryInfo } from '../../utils/directory_info'
import { PreferenceData } from '../../utils/preferences'
import { readMessages, selectMessages, unsentMessages } from './chat_rows'
import { tablesWith } from './conversation_tables'
import type { Database } from '../database/database'

async function filesIn(database: Database): Promise<string[]> {
  const tables = await tablesWith(database, 'send_state <> 0')
  const results = await database.run(tables.map(table => selectMessages(table, unsentMessages)))
  const urls = results
    .flatMap(result => readMessages(result, undefined))
    .flatMap(({ chat }) => cachedMedia(chat))
  // A message names either a file on the phone, or an object whose copy lies in the cache.
  return urls.flatMap(url => [url, DirectoryInfo.cacheFilePath(url)])
}

const { unsentFiles } = PreferenceData
const notes = () => new Map(Object.entries(JSON.parse(unsentFiles.getValue()) as Record<string, string[]>))
const save = (changed: ReturnType<typeof notes>) =>
  unsentFiles.setVal(JSON.stringify(Object.fromEntries(changed)))

/** Before a user's database is closed: others who sign in here share his files, and may clean them away. */
export async function noteUnsentFiles(userId: string, database: Database) {
  save(notes().set(userId, await filesIn(database)))
}

/** Known from the sign-in on: a damaged database tells nothing when it is closed. */
export function noteAccount(userId: string) {
  const known = notes()
  if (!known.has(userId)) save(known.set(userId, []))
}

/** As they were left by those who have signed in here, too. */
export const unsentFilesOfOthers = (userId: string) =>
  new Set([...notes()].filter(([id]) => id !== userId).flatMap(([, paths]) => paths))

/** Somebody else has signed in here, too. */
export const knowsOthers = (userId: string) => [...notes().keys()].some(id => id !== userId)

export function forgetUnsentFiles(userId: string) {
  const rest = notes()
  rest.delete(userId)
  save(rest)
}

/** Files of which messages are being made. */
const chosen = new Set<string[]>()

export const isChosen = (path: string) => [...chosen].some(paths => paths.includes(path))

/** Counts files as unsent for as long as `work` makes messages of them: a pick is sent one after another. */
export async function keepChosen<T>(paths: string[], work: () => Promise<T>): Promise<T> {
  // Its own, since the same ones can be chosen twice.
  const kept = [...paths]
  chosen.add(kept)
  try {
    return await work()
  } finally {
    chosen.delete(kept)
  }
}

/**
 * The paths of the files that messages name which the server doesn't have: these could not be fetched again. The
 * database is the signed-in user's.
 */
export async function findUnsentFiles(userId: string, database: Database): Promise<Set<string>> {
  return new Set([...unsentFilesOfOthers(userId), ...[...chosen].flat(), ...(await filesIn(database))])
}
