/// <reference lib="webworker" />
import type { SAHPoolUtil } from '@sqlite.org/sqlite-wasm'
import type { Statement } from '../../channel/phone'
import { isFull } from '../../utils/full_phone'
import { pause } from '../../utils/pause'
import { SqliteFile } from '../sqlite/engine'

export type DatabaseRequest =
  /** The first. Answered when no other window has the files any more. */
  | { type: 'start' }
  /** Opens the database when it isn't open. One that the page has opened before must still be there. */
  | { type: 'run'; name: string; statements: Statement[]; isKnown: boolean }
  | { type: 'close'; name: string }
  | { type: 'putAside'; name: string }
  | { type: 'delete'; name: string }

/** `result` is JSON: the page reads a thousand rows from it three times as fast as from a copy of the arrays. */
export type DatabaseReply = { id: number; result?: string; error?: unknown }

/** How long another window may take to answer what it was asked. One that takes longer hangs. */
const longestFarewell = 3000

/** Places for files in the pool. Whoever ever signed in here keeps one. */
const fileCapacity = 20
/** What an open database needs: its own file, the journal and the log. */
const filesOfDatabase = 3
/** The end of a window gives its files back a little later than its lock. */
const longestWait = 5000
const retryPause = 20
/** More than SQLite writes at a time. */
const trialSize = 2 ** 20

/** A failure must neither delete what is stored nor be the answer to the next try. */
const poolOptions = { preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true }

// Loaded while the window before this one finishes its work.
const sqlite = import('@sqlite.org/sqlite-wasm').then(module => module.default())
const databases = new Map<string, SqliteFile>()
let pool: SAHPoolUtil | undefined

/** Whoever has this lock has the files, until its worker ends. */
function takeLock(options: LockOptions): Promise<void> {
  return new Promise((resolve, reject) => {
    let isTaken = false
    const take = () => {
      isTaken = true
      resolve()
      return new Promise(() => {})
    }
    navigator.locks
      .request('zelmar databases', options, take)
      .catch((error: unknown) => (isTaken ? endAlone() : reject(error)))
  })
}

/** Another window has lost its patience: the page of this one hangs, or it would have ended this worker. */
function endAlone() {
  last = last.then(() => {
    reportError(new Error('The database is open in another window'))
    close()
  })
}

async function openPool(): Promise<SAHPoolUtil> {
  const engine = await sqlite
  const start = performance.now()
  for (;;) {
    try {
      const opened = await engine.installOpfsSAHPoolVfs(poolOptions)
      await opened.reserveMinimumCapacity(fileCapacity)
      return opened
    } catch (error) {
      if (isFull(error) || performance.now() - start > longestWait) throw error
      await pause(retryPause)
    }
  }
}

async function open(name: string, isKnown: boolean): Promise<SqliteFile> {
  pool ??= await openPool()
  // Browsers drop the files of an incognito window while its page is frozen.
  if (isKnown && !pool.getFileNames().includes(`/${name}`))
    throw new Error(`SQLITE_CORRUPT: the browser has dropped ${name}`)
  await pool.reserveMinimumCapacity(Number(pool.getFileCount()) + filesOfDatabase)
  const database = new pool.OpfsSAHPoolDb(`/${name}`)
  try {
    // Exclusive locking must come first: the log then needs no shared memory, which this storage doesn't have.
    database.exec('PRAGMA locking_mode = exclusive; PRAGMA journal_mode = WAL; PRAGMA synchronous = normal')
  } catch (error) {
    database.close()
    throw error
  }
  const file = new SqliteFile(await sqlite, database)
  databases.set(name, file)
  return file
}

/** With its journal and its log. */
async function filesOf(name: string): Promise<[SAHPoolUtil, string[]]> {
  pool ??= await openPool()
  return [pool, pool.getFileNames().filter(file => file.startsWith(`/${name}`))]
}

async function deleteFiles(name: string) {
  const [opened, files] = await filesOf(name)
  for (const file of files) opened.unlink(file)
}

/**
 * Copies a damaged database out of the pool, in place of the last one, if there is room: some of it may be readable by
 * other means.
 */
async function putAside(name: string) {
  const [opened, files] = await filesOf(name)
  const root = await navigator.storage.getDirectory()
  await root.removeEntry('damaged', { recursive: true }).catch(() => {})
  const folder = await root.getDirectoryHandle('damaged', { create: true })
  for (const file of files) {
    try {
      await write(folder, file.slice(1), opened.exportFile(file) as Uint8Array<ArrayBuffer>)
    } catch (error) {
      // Without room for the copy, also in memory, which has to hold all of it, the user gets in all the same.
      if (!isFull(error) && !(error instanceof RangeError)) throw error
    }
  }
  await deleteFiles(name)
}

/** Nor does the copy stay that was made when it was damaged. */
async function deleteForGood(name: string) {
  await deleteFiles(name)
  const root = await navigator.storage.getDirectory()
  const folder = await root.getDirectoryHandle('damaged').catch(() => undefined)
  const isThere = await folder?.getFileHandle(name).catch(() => undefined)
  if (isThere) await root.removeEntry('damaged', { recursive: true })
}

async function write(folder: FileSystemDirectoryHandle, name: string, content: Uint8Array<ArrayBuffer>) {
  const file = await folder.getFileHandle(name, { create: true })
  await new Blob([content]).stream().pipeTo(await file.createWritable())
}

/** SQLite only says that a file couldn't be written: another one tells whether that is for want of room. */
async function causeOf(error: unknown): Promise<unknown> {
  try {
    const { SQLite3Error, capi } = await sqlite
    if (error instanceof SQLite3Error && error.resultCode === capi.SQLITE_IOERR) await writeTrial()
    return error
  } catch (cause) {
    return isFull(cause) ? cause : error
  }
}

async function writeTrial() {
  const root = await navigator.storage.getDirectory()
  try {
    await write(root, 'trial', new Uint8Array(trialSize))
  } finally {
    await root.removeEntry('trial').catch(() => {})
  }
}

async function answer(request: DatabaseRequest): Promise<unknown> {
  switch (request.type) {
    case 'start':
      return takeLock({ signal: AbortSignal.timeout(longestFarewell) }).catch(() => takeLock({ steal: true }))
    case 'run':
      return (databases.get(request.name) ?? (await open(request.name, request.isKnown))).run(
        request.statements,
      )
    case 'close':
      databases.get(request.name)?.close()
      databases.delete(request.name)
      return undefined
    case 'putAside':
      return putAside(request.name)
    case 'delete':
      return deleteForGood(request.name)
  }
}

let last: Promise<void> = Promise.resolve()

addEventListener(
  'message',
  ({ data: { id, ...request } }: MessageEvent<DatabaseRequest & { id: number }>) => {
    last = last.then(async () => {
      const reply: DatabaseReply = await answer(request).then(
        result => ({ id, result: JSON.stringify(result) }),
        async (error: unknown) => ({ id, error: await causeOf(error) }),
      )
      postMessage(reply)
      // While the page prepares its first question; that one is told of a failure.
      if (request.type === 'start') pool = await openPool().catch(() => undefined)
    })
  },
)
