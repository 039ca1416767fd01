import { phone, type SqlValue, type Statement, type StatementResult } from '../../channel/phone'
import { DirectoryInfo } from '../../utils/directory_info'
import { getTables } from './conversation_tables'
import type { Database } from '../database/database'
import { isChosen } from './unsent_files'

/** Asking for so many files one by one takes less than a listing of all that are cached. */
const fewFiles = 100

const parts = ['audio', 'image', 'video'].map(part => `json(IIF(json_valid(${part}), ${part}, 'null'))`)

const deleteFiles = (paths: string[]) => Promise.allSettled(paths.map(path => phone().files.delete(path)))

/** What names files in some messages of a conversation's table. To be asked before their rows go. */
export const selectFiles = (table: string, where = '1', args: SqlValue[] = []): Statement => ({
  sql: `SELECT value FROM (SELECT audio, image, video FROM ${table} WHERE ${where}),
    json_tree(json_array(${parts.join(', ')})) WHERE key LIKE '%Path' AND value <> ''`,
  args,
})

/** A message that hasn't been sent names files of this phone by their paths, and the cover of a video lies in the cache. */
const cachedPath = (url: string) =>
  url.startsWith(`${DirectoryInfo.mCachePath}/`) ? url : DirectoryInfo.cacheFilePath(url)

/**
 * Deletes the cached copies of what such an answer names, the small pictures, too: nothing leads to them any more. What the
 * user has taken or picked lies elsewhere, and stays, and so does what is just being sent.
 */
export async function deleteCopies({ rows }: Pick<StatementResult, 'rows'>): Promise<void> {
  const named = [...new Set(rows.map(([url]) => cachedPath(String(url))))].filter(path => !isChosen(path))
  const cached =
    named.length > fewFiles && new Set((await DirectoryInfo.cachedFiles()).map(({ path }) => path))
  const paths = cached ? named.filter(path => cached.has(path)) : named
  await deleteFiles(paths)
}

/** Of all conversations in a database that is about to go. */
export async function deleteCopiesIn(database: Database) {
  const tables = [...(await getTables(database))]
  const files = await database.run(tables.map(table => selectFiles(table)))
  // Together, since the cached files may have to be listed.
  await deleteCopies({ rows: files.flatMap(({ rows }) => rows) })
}

/** Of everybody who has signed in here. */
export const deleteAllCopies = async () =>
  deleteFiles((await DirectoryInfo.cachedFiles()).map(({ path }) => path))
