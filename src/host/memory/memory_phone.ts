import initSqlite from '@sqlite.org/sqlite-wasm'
import type { FileEntry, Files, KeyValueStore, Phone, SqlDatabase } from '../../channel/phone'
import { runStatements } from '../sqlite/engine'

/** A phone for tests in Node: the same SQLite, and everything else in memory. */
export class MemoryPhone implements Phone {
  readonly appVersion = '1.0.0'
  readonly storage: KeyValueStore = memoryStorage()
  readonly files = new MemoryFiles()
  isOnline = true
  readonly #reports = new Set<(isOnline: boolean) => void>()
  readonly #name = `/${crypto.randomUUID()}`
  /** What method channels answer, by "channel method". */
  readonly methods = new Map<string, (args: unknown) => unknown>()

  readonly connectivity = {
    isOnline: () => this.isOnline,
    listen: (report: (isOnline: boolean) => void) => {
      this.#reports.add(report)
      report(this.isOnline)
      return () => void this.#reports.delete(report)
    },
  }

  setOnline(isOnline: boolean) {
    this.isOnline = isOnline
    for (const report of this.#reports) report(isOnline)
  }

  async openDatabase(name: string): Promise<SqlDatabase> {
    const sqlite = await (sqliteOnce ??= initSqlite())
    const database = new sqlite.oo1.DB(`${this.#name}-${name}`, 'c')
    return {
      run: async statements => runStatements(database, statements),
      close: async () => database.close(),
    }
  }

  async androidInfo() {
    return { sdkInt: 34, board: '', id: 'test', model: 'Test phone' }
  }

  async invoke(channel: string, method: string, args?: unknown) {
    const answer = this.methods.get(`${channel} ${method}`)
    if (!answer) throw new Error(`${channel} has no method ${method}`)
    return answer(args)
  }

  listen() {
    return () => {}
  }
}

let sqliteOnce: ReturnType<typeof initSqlite> | undefined

function memoryStorage(): KeyValueStore {
  const values = new Map<string, string>()
  return { get: key => values.get(key), set: (key, value) => void values.set(key, value) }
}

class MemoryFiles implements Files {
  readonly supportDirectory = '/support'
  readonly contents = new Map<string, Blob>()

  async exists(path: string) {
    return this.contents.has(path)
  }

  async read(path: string) {
    const content = this.contents.get(path)
    if (!content) throw new Error(`No file ${path}`)
    return content
  }

  async write(path: string, content: Parameters<Files['write']>[1]) {
    this.contents.set(
      path,
      content instanceof ReadableStream ? await new Response(content).blob() : new Blob([content]),
    )
  }

  async move(from: string, to: string) {
    this.contents.set(to, await this.read(from))
    this.contents.delete(from)
  }

  async delete(path: string) {
    if (!this.contents.delete(path)) throw new Error(`No file ${path}`)
  }

  async createDirectory() {}

  async list(directory: string): Promise<FileEntry[]> {
    return [...this.contents]
      .filter(([path]) => path.startsWith(`${directory}/`))
      .map(([path, { size }]) => ({ path, size }))
  }
}
