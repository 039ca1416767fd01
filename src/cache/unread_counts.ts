import { ChangedTables } from './changed_conversations'
import { getTables, sessionsOf, tableOf, unionsOver } from './conversation_tables'
import { type Database, type Query, selectStatement } from './database'
import { latestOnly } from './latest_only'
import { oneOf } from './record_table'
import { sessions } from './session_table'

class UnreadCounts {
  readonly byTable = new Map<string, number>()
  readonly #changed = new ChangedTables()

  constructor(readonly database: Database) {}

  end = () => this.#changed.end()

  async countAll() {
    await this.#count([...(await getTables(this.database))])
  }

  async countChanged() {
    const known = await getTables(this.database)
    const tables = [...this.#changed.take()].filter(table => known.has(table))
    if (tables.length) await this.#count(tables, oneOf('session_id', sessionsOf(tables)))
  }

  /** What isn't in the list counts nothing. */
  async #count(tables: string[], ofThem?: Query) {
    const unread = unionsOver(tables, table => `SELECT COUNT(*) FROM ${table} WHERE is_read = 0`)
    const [listed, ...counts] = await this.database.run([
      selectStatement('session', { columns: ['session_id'], ...ofThem }),
      ...unread.map(sql => ({ sql })),
    ])
    const isListed = new Set(listed!.rows.map(([sessionId]) => tableOf(String(sessionId))))
    for (const [place, count] of counts.flatMap(({ rows }) => rows)) {
      const table = tables[Number(place)]!
      this.byTable.set(table, isListed.has(table) ? Number(count) : 0)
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
