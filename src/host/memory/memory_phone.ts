import initSqlite from '@sqlite.org/sqlite-wasm'
import type { FileEntry, Files, KeyValueStore, Phone, SqlDatabase } from '../../channel/phone'
import { Channels } from '../channels'
import { fileUrl, segmentsOf } from '../paths'
import { SqliteFile } from '../sqlite/engine'
import { Views } from '../views'
import './push_worker'

/** A phone for tests in Node: the same SQLite, and everything else in memory. */
export class MemoryPhone implements Phone {
  readonly appVersion = '1.0.0'
  readonly storage: KeyValueStore = memoryStorage()
  readonly files = new MemoryFiles()
  isOnline = true
  readonly #reports = new Set<(isOnline: boolean) => void>()
  readonly #name = `/${crypto.randomUUID()}`
  readonly #putAside: string[] = []
  readonly #channels = new Channels()
  /** What method channels answer, by "channel method". */
  readonly methods = this.#channels.methods
  /** None of its own: a test puts what it needs into `types`. */
  readonly views = new Views(this.#channels, this.files, {})
  /** Plays the other window that takes over. */
  replace = () => {}
  readonly replaced = new Promise<void>(resolve => (this.replace = resolve))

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
    const number = this.#putAside.filter(damaged => damaged === name).length
    const file = new SqliteFile(sqlite, new sqlite.oo1.DB(`${this.#name}-${number}-${name}`, 'c'))
    return {
      run: async statements => file.run(statements),
      close: async () => file.close(),
    }
  }

  async putDatabaseAside(name: string) {
    this.#putAside.push(name)
  }

  deleteDatabase(name: string) {
    return this.putDatabaseAside(name)
  }

  async androidInfo() {
    return { sdkInt: 34, board: '', id: 'test', model: 'Test phone' }
  }

  invoke(channel: string, method: string, args?: unknown) {
    return this.#channels.invoke(channel, method, args)
  }

  prepare(...channels: string[]) {
    this.#channels.prepare(...channels)
  }

  listen(channel: string, hear: (event: unknown) => void) {
    return this.#channels.listen(channel, hear)
  }

  showView: Views['show'] = (...call) => this.views.show(...call)

  /** Plays an event of the phone. */
  emit(channel: string, event: unknown) {
    this.#channels.emit(channel, event)
  }
}

let sqliteOnce: ReturnType<typeof initSqlite> | undefined

function memoryStorage(): KeyValueStore {
  const values = new Map<string, string>()
  return { get: key => values.get(key), set: (key, value) => void values.set(key, value) }
}

/** One spelling for each path. */
const normal = (path: string) => `/${segmentsOf(path).join('/')}`

class MemoryFiles implements Files {
  readonly supportDirectory = '/support'
  readonly contents = new Map<string, Blob>()

  exists(path: string) {
    return this.read(path).then(
      () => true,
      () => false,
    )
  }

  async read(path: string) {
    const content = this.contents.get(normal(path))
    if (!content) throw new Error(`No file ${path}`)
    return content
  }

  async write(path: string, content: Parameters<Files['write']>[1]) {
    this.contents.set(
      normal(path),
      content instanceof ReadableStream ? await new Response(content).blob() : new Blob([content]),
    )
  }

  async move(from: string, to: string) {
    const content = await this.read(from)
    this.contents.delete(normal(from))
    this.contents.set(normal(to), content)
  }

  async delete(path: string) {
    if (!this.contents.delete(normal(path))) throw new Error(`No file ${path}`)
  }

  async createDirectory() {}

  url = fileUrl

  async list(directory: string): Promise<FileEntry[]> {
    return [...this.contents]
      .filter(([path]) => path.startsWith(`${normal(directory)}/`))
      .map(([path, { size }]) => ({ path, size }))
  }
}
