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

/** A database needs up to three files of the pool: its own, the journal and the log. */
const fileCapacity = 20
/** A page that was closed or reloaded can hold its files a little longer than its lock. */
const longestWait = 5000
const retryPause = 20

const sqlite = initSqlite()
const databases = new Map<string, Database>()
let pool: Promise<SAHPoolUtil> | undefined

async function openPool(): Promise<SAHPoolUtil> {
  const engine = await sqlite
  const start = performance.now()
  for (;;) {
    try {
      const opened = await engine.installOpfsSAHPoolVfs({
        preserveOnInitFailure: true,
        forceReinitIfPreviouslyFailed: true,
      })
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
  const { OpfsSAHPoolDb } = await (pool ??= openPool())
  const database = new OpfsSAHPoolDb(`/${name}`)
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
      return runStatements(database, request.statements)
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
