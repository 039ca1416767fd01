/// <reference lib="webworker" />
import initSqlite, { type Database, type SAHPoolUtil } from '@sqlite.org/sqlite-wasm'
import type { Statement } from '../../channel/phone'
import { runStatements } from '../sqlite/engine'

export type DatabaseRequest =
  | { type: 'open'; name: string }
  | { type: 'run'; name: string; statements: Statement[] }
  | { type: 'close'; name: string }
  /** Answered when everything asked before has been. */
  | { type: 'ping' }
  /** Closes everything and lets another window open it. */
  | { type: 'release' }

export type DatabaseReply = { id: number; result?: unknown; error?: unknown }

/** Places for files in the pool. Whoever ever signed in here keeps one. */
const fileCapacity = 20
/** What an open database needs: its own file, the journal and the log. */
const filesOfDatabase = 3
/** A page that was closed or reloaded can hold its files a little longer than its lock. */
const longestWait = 5000
const retryPause = 20

/** A failure must neither delete what is stored nor be the answer to the next try. */
const poolOptions = { preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true }

const sqlite = initSqlite()
const databases = new Map<string, Database>()
let pool: Promise<SAHPoolUtil> | undefined

async function openPool(): Promise<SAHPoolUtil> {
  const engine = await sqlite
  const start = performance.now()
  for (;;) {
    try {
      const opened = await engine.installOpfsSAHPoolVfs(poolOptions)
      await opened.reserveMinimumCapacity(fileCapacity)
      return opened
    } catch (error) {
      if (performance.now() - start > longestWait) throw error
      await new Promise(resolve => setTimeout(resolve, retryPause))
    }
  }
}

async function open(name: string) {
  if (databases.has(name)) throw new Error(`${name} is open already`)
  const files = await (pool ??= openPool())
  await files.reserveMinimumCapacity(Number(files.getFileCount()) + filesOfDatabase)
  const database = new files.OpfsSAHPoolDb(`/${name}`)
  // Exclusive locking must come first: the log then needs no shared memory, which this storage doesn't have.
  database.exec('PRAGMA locking_mode = exclusive; PRAGMA journal_mode = WAL; PRAGMA synchronous = normal')
  databases.set(name, database)
}

function close(name: string) {
  databases.get(name)?.close()
  databases.delete(name)
}

async function answer(request: DatabaseRequest): Promise<unknown> {
  switch (request.type) {
    case 'open':
      return open(request.name)
    case 'run': {
      const database = databases.get(request.name)
      if (!database) throw new Error(`${request.name} is closed`)
      return runStatements(await sqlite, database, request.statements)
    }
    case 'close':
      return close(request.name)
    case 'ping':
      return undefined
    case 'release':
      for (const name of databases.keys()) close(name)
      if (pool) (await pool).pauseVfs()
  }
}

let last: Promise<void> = Promise.resolve()

addEventListener(
  'message',
  ({ data: { id, ...request } }: MessageEvent<DatabaseRequest & { id: number }>) => {
    last = last.then(async () => {
      const reply: DatabaseReply = await answer(request).then(
        result => ({ id, result }),
        (error: unknown) => ({ id, error }),
      )
      postMessage(reply)
    })
  },
)
