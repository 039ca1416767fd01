import { latestOnly } from '../../utils/latest_only'
import { ChangedTables } from '../database/changed_conversations'
import { getTables, sessionsOf, tableOf, unionsOver, withTables } from './conversation_tables'
import { type Database, selectStatement } from '../database/database'
import { oneOf } from '../database/record_table'
import { sessions } from './session_table'

const portion = 50

class UnreadCounts {
  readonly byTable = new Map<string, number>()
  readonly #changed = new ChangedTables()

  constructor(readonly database: Database) {}

  end = () => this.#changed.end()

  async countAll() {
    const listed = await this.database.query('session', { columns: ['session_id'] })
    const tables = (await withTables(this.database, listed)).map(tableOf)
    // The first rows of the list are read at the same time, and wait for one portion only.
    while (tables.length) await this.#count(tables.splice(0, portion))
  }

  async countChanged() {
    const known = await getTables(this.database)
    await this.#count([...this.#changed.take()].filter(table => known.has(table)))
  }

  /** What isn't in the list counts nothing. */
  async #count(tables: string[]) {
    if (!tables.length) return
    const unread = unionsOver(tables, table => `SELECT COUNT(*) FROM ${table} WHERE is_read = 0`)
    const [listed, ...counts] = await this.database.run([
      selectStatement('session', { columns: ['session_id'], ...oneOf('session_id', sessionsOf(tables)) }),
      ...unread.map(sql => ({ sql })),
    ])
    const isListed = new Set(listed!.rows.map(([sessionId]) => tableOf(String(sessionId))))
    for (const [place, count] of counts.flatMap(({ rows }) => rows)) {
      const table = tables[Number(place)]!
      if (count && isListed.has(table)) this.byTable.set(table, Number(count))
      else this.byTable.delete(table)
    }
  }
}

let kept: UnreadCounts | undefined

/**
 * How many messages are unread, by the tables of the conversations in the list. Every message asks for their sum: so they
 * are kept, and only those of conversations that have changed are counted anew.
 */
export const countUnread = latestOnly(async (): Promise<ReadonlyMap<string, number>> => {
  const database = await sessions.open()
  const isKnown = kept?.database === database
  if (!isKnown) kept?.end()
  const counts = isKnown ? kept! : new UnreadCounts(database)
  kept = undefined
  try {
    await (isKnown ? counts.countChanged() : counts.countAll())
  } catch (error) {
    // What has been taken as changed is lost: next time all are counted.
    counts.end()
    throw error
  }
  kept = counts
  return counts.byTable
})
