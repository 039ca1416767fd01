import type { Cancel } from '../eventbus/event_bus'

/** What SQLite stores and gives back. */
export type SqlValue = string | number | null
export interface Statement {
  sql: string
  args?: SqlValue[]
}
export interface StatementResult {
  /** Names as in the query, when there are rows; a join may repeat them. */
  columns: string[]
  rows: SqlValue[][]
  changes: number
  lastInsertRowId: number
}

/** An open SQLite file. */
export interface SqlDatabase {
  /**
   * Runs the statements one after another, without another call's statements between them. More than one is a
   * transaction: when one fails, none has taken effect. For want of room they fail with a `QuotaExceededError`. With an
   * `AbortError` the phone has stopped the app for a while: nobody knows whether they have taken effect.
   */
  run(statements: Statement[]): Promise<StatementResult[]>
  close(): Promise<void>
}

/** A small synchronous store that survives an immediate end of the process. */
export interface KeyValueStore {
  get(key: string): string | undefined
  set(key: string, value: string): void
}

export interface FileEntry {
  path: string
  size: number
}

/** The app's private files. Paths are absolute, with "/" between their segments. */
export interface Files {
  /** Where everything of ours lies. */
  readonly supportDirectory: string
  exists(path: string): Promise<boolean>
  /** The file's content, readable piece by piece; fails when there is none. */
  read(path: string): Promise<Blob>
  /** Writes the whole file, with its missing folders. */
  write(
    path: string,
    content: Blob | Uint8Array<ArrayBuffer> | ReadableStream<Uint8Array<ArrayBuffer>>,
  ): Promise<void>
  /** Replaces a file that is already there. */
  move(from: string, to: string): Promise<void>
  delete(path: string): Promise<void>
  createDirectory(path: string): Promise<void>
  /** The address under which `<img>`, `<audio>`, `<video>` and `fetch` find a file. */
  url(path: string): string
  /** Every file below a folder, at any depth; none when the folder doesn't exist. */
  list(directory: string): Promise<FileEntry[]>
}

export interface Connectivity {
  isOnline(): boolean
  /** Reports the present state at once, and each change after it. */
  listen(report: (isOnline: boolean) => void): Cancel
}

export interface AndroidInfo {
  sdkInt: number
  board: string
  id: string
  model: string
}

/**
 * The phone's side of the bridge, as the app sees it. `src/host` answers with what a browser has; tests install a
 * phone that lives in memory.
 */
export interface Phone {
  readonly appVersion: string
  readonly storage: KeyValueStore
  readonly files: Files
  readonly connectivity: Connectivity
  /**
   * Done when another window of the app has taken over. This one's databases are closed from then on, and what it
   * writes to `storage` is lost: it can only offer to take over again, by a reload.
   */
  readonly replaced: Promise<void>
  openDatabase(name: string): Promise<SqlDatabase>
  /** Keeps a closed database that is damaged where it isn't in the way: the next of this name is a new one. */
  putDatabaseAside(name: string): Promise<void>
  /** Leaves nothing of a closed database. */
  deleteDatabase(name: string): Promise<void>
  androidInfo(): Promise<AndroidInfo>
  /** A call on a named method channel. */
  invoke(channel: string, method: string, args?: unknown): Promise<unknown>
  /** Has what answers these channels at hand: when the first call comes, the network may have gone. */
  prepare(...channels: string[]): void
  /** The events of a named event channel. */
  listen(channel: string, hear: (event: unknown) => void): Cancel
  /**
   * Fills `place` with a view that the phone draws itself. `created` hears the view's id, with which its channels
   * are named. The answer ends it.
   */
  showView(viewType: string, params: object, place: HTMLElement, created: (id: number) => void): Cancel
}

let installed: Phone | undefined

/** Done once, before anything else of the app runs. */
export function installPhone(phone: Phone) {
  installed = phone
}

export function phone(): Phone {
  if (!installed) throw new Error('No phone is installed')
  return installed
}
