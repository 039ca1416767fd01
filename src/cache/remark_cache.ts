import { eventBus } from '../eventbus/event_bus'
import { account } from '../model/account'
import type { Reply } from '../net/http_api/endpoint'
import type { GetRemarksResponse } from '../net/response/user_responses'
import type { PrefEntity } from '../utils/pref_entity'
import { insertStatement } from './database'
import { Table } from './record_table'
import { storeReply, Synchronisation } from './synchronisation'

interface Options {
  table: string
  idColumn: string
  /** Where names look them up. */
  remarks: Map<string, string>
  flag: PrefEntity<boolean>
  request: () => Promise<Reply<GetRemarksResponse>>
  synchronizedEvent: new () => object
  updateEvent: new (id: string) => object
  errorText: string
}

/** The private names that the user gives to people, or to groups. */
export class RemarkCache {
  protected readonly sync: Synchronisation
  readonly #table: Table

  constructor(private readonly options: Options) {
    const { table, idColumn, flag, request, synchronizedEvent: event, errorText } = options
    this.#table = new Table(table, [
      `${idColumn} TEXT UNIQUE`,
      'remark TEXT',
      'created_at INTEGER',
      'updated_at INTEGER',
      'deleted_at INTEGER',
    ])
    const fetch = storeReply(request, ({ remarks }) =>
      this.#table.replaceAll([...remarks].map(([id, remark]) => ({ [idColumn]: id, remark }))),
    )
    this.sync = new Synchronisation({ flag, fetch, load: () => this.loadRemarks(), event, errorText })
  }

  createTableIfNotExists() {
    return this.#table.open()
  }

  getRemark(id: string): string {
    return this.options.remarks.get(id) ?? ''
  }

  async updateRemark(id: string, remark: string): Promise<void> {
    if (!id) return
    const { table, idColumn, remarks } = this.options
    await this.#change(id, insertStatement(table, { [idColumn]: id, remark }, 'REPLACE'), () =>
      remarks.set(id, remark),
    )
  }

  async deleteRemark(id: string): Promise<void> {
    if (!id) return
    const { table, idColumn, remarks } = this.options
    await this.#change(id, { sql: `DELETE FROM ${table} WHERE ${idColumn} = ?`, args: [id] }, () =>
      remarks.delete(id),
    )
  }

  async #change(id: string, statement: ReturnType<typeof insertStatement>, change: () => void) {
    this.sync.noteChange()
    const isCurrent = account.watch()
    const database = await this.#table.open()
    await database.batch([statement])
    if (!isCurrent()) return
    change()
    eventBus.fire(new this.options.updateEvent(id))
  }

  /** Makes the stored remarks those that names show. */
  async loadRemarks(): Promise<void> {
    const isCurrent = account.watch()
    const { table, idColumn, remarks } = this.options
    const database = await this.#table.open()
    const rows = await database.query(table)
    if (!isCurrent()) return
    remarks.clear()
    for (const row of rows) remarks.set(String(row[idColumn]), String(row.remark))
  }
}
