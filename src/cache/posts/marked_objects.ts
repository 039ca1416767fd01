import { Synchronisation } from '../../answers/synchronisation'
import type { Cancel } from '../../eventbus/event_bus'
import { account } from '../../model/account'
import type { ObjectType } from '../../model/enum/enums'
import { SimpleLike } from '../../model/marked_object'
import { nowInSeconds } from '../../model/time'
import type { Reply } from '../../net/http_api/endpoint'
import type { BaseResponse } from '../../net/response/base_response'
import { isUnsure } from '../../net/response/failure_code'
import type { PrefEntity } from '../../utils/pref_entity'
import { Watchers } from '../../utils/watchers'
import { RecordTable } from '../database/record_table'
import { storeReply } from '../database/store_reply'

const keyOf = (objectId: string, objectType: ObjectType) => `${objectId}-${objectType}`
/** The same in SQL. */
const keyColumn = "object_id || '-' || object_type"

type Change = [objectId: string, objectType: ObjectType, isMarked: boolean]

interface Options<View extends BaseResponse> {
  table: string
  flag: PrefEntity<boolean>
  request: () => Promise<Reply<View>>
  objects: (reply: View) => SimpleLike[]
  errorText: string
  /** Hears that the server has taken a change after all, when the connection has returned. */
  onFound?: (...change: Change) => void
}

/**
 * What the user has marked, as liked or as collected: a copy of the server's list, with its keys in memory, since
 * rows ask for them while they are being drawn.
 */
export class MarkedObjects<View extends BaseResponse> {
  readonly #table: RecordTable<SimpleLike>
  readonly #sync: Synchronisation
  /** Changes of which nobody knows whether the server has taken them, by key. */
  readonly #unsettled = new Map<string, Change>()
  readonly #keys = new Set<string>()
  readonly #watchers = new Watchers()

  constructor(private readonly options: Options<View>) {
    const { table, flag, request, objects, errorText } = options
    this.#table = new RecordTable(table, SimpleLike, {
      object_type: 'INTEGER',
      object_id: 'TEXT',
      created_at: 'INTEGER',
      updated_at: 'INTEGER',
      deleted_at: 'INTEGER',
    })
    const fetch = storeReply(request, reply =>
      this.#table.replaceAll(objects(reply).map(object => this.#table.toMap(object))),
    )
    this.#sync = new Synchronisation({ flag, fetch, load: () => this.#takeList(), errorText })
  }

  readonly createTableIfNotExists = () => this.#table.open()

  readonly sync = () => this.#sync.run()

  readonly has = (objectId: string, objectType: ObjectType) => this.#keys.has(keyOf(objectId, objectType))

  /** Whether the server has set a mark, or taken it away. After a lost reply only its list tells. */
  readonly isDone = async (reply: BaseResponse, ...change: Change): Promise<boolean> =>
    isUnsure(reply) ? this.holdsOnServer(...change) : reply.code === 0

  /** Asks the server's list whether something is marked so. If that can't be had now, `onFound` hears of it later. */
  readonly holdsOnServer = async (...change: Change): Promise<boolean> => {
    const isCurrent = account.watch()
    await this.#sync.runAnew()
    if (!isCurrent()) return false
    if (this.options.flag.getValue()) return this.#holds(change)
    const [objectId, objectType] = change
    this.#unsettled.set(keyOf(objectId, objectType), change)
    return false
  }

  /** Marking something twice is marking it once. */
  readonly add = async (objectId: string, objectType: ObjectType): Promise<void> => {
    this.#noteChange(objectId, objectType)
    const isCurrent = account.watch()
    const { name } = this.#table
    const database = await this.#table.open()
    await database.execute(
      `INSERT INTO ${name} (object_id, object_type, created_at, updated_at, deleted_at) SELECT ?1, ?2, ?3, ?3, 0
        WHERE NOT EXISTS (SELECT 1 FROM ${name} WHERE object_id = ?1 AND object_type = ?2)`,
      [objectId, objectType, nowInSeconds()],
    )
    if (!isCurrent()) return
    this.#keys.add(keyOf(objectId, objectType))
    this.#watchers.tell()
  }

  readonly remove = async (objectId: string, objectType: ObjectType): Promise<void> => {
    this.#noteChange(objectId, objectType)
    const isCurrent = account.watch()
    const database = await this.#table.open()
    await database.delete(this.#table.name, 'object_id = ? AND object_type = ?', [objectId, objectType])
    if (!isCurrent()) return
    this.#keys.delete(keyOf(objectId, objectType))
    this.#watchers.tell()
  }

  /** Tells of each mark that the user has set or taken away, once that is known. */
  readonly watch = (watcher: () => void): Cancel => this.#watchers.add(watcher)

  /** Sign-out: forgets what lies in memory. */
  readonly clean = () => {
    this.#keys.clear()
    this.#unsettled.clear()
  }

  /** What became of an earlier change is told by nobody any more. */
  #noteChange(objectId: string, objectType: ObjectType) {
    this.#sync.noteChange()
    this.#unsettled.delete(keyOf(objectId, objectType))
  }

  /** What the phone holds already, whether or not the server can tell anything newer. */
  readonly load = async (): Promise<void> => {
    const isCurrent = account.watch()
    const database = await this.#table.open()
    // Each start waits for this: records of thousands of marks would take four times as long.
    const { rows } = await database.rawRows(`SELECT ${keyColumn} FROM ${this.#table.name}`)
    if (!isCurrent()) return
    this.#keys.clear()
    for (const [key] of rows) this.#keys.add(String(key))
  }

  async #takeList() {
    const isCurrent = account.watch()
    await this.load()
    if (!isCurrent()) return
    const found = [...this.#unsettled.values()].filter(this.#holds)
    this.#unsettled.clear()
    for (const change of found) this.options.onFound?.(...change)
    if (found.length) this.#watchers.tell()
  }

  #holds = ([objectId, objectType, isMarked]: Change) => this.has(objectId, objectType) === isMarked
}
