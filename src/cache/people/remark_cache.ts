import type { Statement } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { account } from '../../model/account'
import type { Reply } from '../../net/http_api/endpoint'
import { isUnsure } from '../../net/response/failure_code'
import type { GetRemarksResponse } from '../../net/response/user_responses'
import type { PrefEntity } from '../../utils/pref_entity'
import { OwnChanges } from '../../answers/own_changes'
import { insertStatement } from '../database/database'
import { Table } from '../database/record_table'
import { Synchronisation } from '../../answers/synchronisation'
import { storeReply } from '../database/store_reply'

interface Options {
  table: string
  idColumn: string
  /** Where names look them up. */
  remarks: Map<string, string>
  flag: PrefEntity<boolean>
  request: () => Promise<Reply<GetRemarksResponse>>
  synchronizedEvent: new () => object
  /** What is to be said once a name has changed. */
  updateEvents: (id: string) => object[]
  errorText: string
}

/** The private names that the user gives to people, or to groups. */
export class RemarkCache {
  protected readonly sync: Synchronisation
  readonly #table: Table
  #stored = new Map<string, string>()
  readonly #edits = new OwnChanges<{ id: string; remark: string }>()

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

  /** Sends a remark, which names show from now on; a refusal takes it back. An empty one takes the old one away. */
  async saveRemark(id: string, remark: string, send: () => Promise<Reply>): Promise<Reply | undefined> {
    const isCurrent = account.watch()
    const saving = this.#edits.save(id, { remark }, async () => {
      const reply = await send()
      if (reply.code === 0) await (remark ? this.updateRemark(id, remark) : this.deleteRemark(id))
      return reply
    })
    this.#show(id)
    const reply = await saving
    if (reply && isUnsure(reply)) await this.sync.runAnew()
    if (reply?.code !== 0 && isCurrent()) this.#show(id)
    return reply
  }

  async updateRemark(id: string, remark: string): Promise<void> {
    const { table, idColumn } = this.options
    await this.#change(id, remark, insertStatement(table, { [idColumn]: id, remark }, 'REPLACE'))
  }

  async deleteRemark(id: string): Promise<void> {
    const { table, idColumn } = this.options
    await this.#change(id, '', { sql: `DELETE FROM ${table} WHERE ${idColumn} = ?`, args: [id] })
  }

  async #change(id: string, remark: string, statement: Statement) {
    if (!id) return
    this.sync.noteChange()
    const isCurrent = account.watch()
    const database = await this.#table.open()
    await database.batch([statement])
    if (!isCurrent()) return
    this.#stored.set(id, remark)
    this.#show(id)
  }

  /** They are the signed-in user's own. */
  clean() {
    this.options.remarks.clear()
    this.#stored.clear()
  }

  /** As it is stored, or on its way to the server. */
  #show(id: string) {
    const { remarks, updateEvents } = this.options
    const stored = { id, remark: this.#stored.get(id) ?? '' }
    remarks.set(id, this.#edits.applyTo(stored, this.#edits.mark).remark)
    for (const event of updateEvents(id)) eventBus.fire(event)
  }

  /** Makes the stored remarks those that names show. */
  async loadRemarks(): Promise<void> {
    const isCurrent = account.watch()
    const { table, idColumn, remarks } = this.options
    const database = await this.#table.open()
    const rows = await database.query(table)
    if (!isCurrent()) return
    this.#stored = new Map(rows.map(row => [String(row[idColumn]), String(row.remark)]))
    remarks.clear()
    for (const [id, remark] of this.#stored) remarks.set(id, remark)
  }
}
