import { ChangedTables } from './changed_conversations'
import { sessionsOf, tableOf, unionsOver, withTables } from './conversation_tables'
import type { Database } from './database'
import { latestOnly } from './latest_only'
import { oneOf } from './record_table'
import { sessions } from './session_table'

class UnreadCounts {
  readonly bySession = new Map<string, number>()
  readonly changed = new ChangedTables()

  constructor(readonly database: Database) {}

  /** Counts these conversations anew, or all. One that isn't in the list any more counts nothing. */
  async count(ids?: string[]) {
    const { database, bySession } = this
    for (const id of ids ?? []) bySession.delete(id)
    const listed = await database.query('session', {
      columns: ['session_id'],
      ...(ids && oneOf('session_id', ids)),
    })
    const counted = await withTables(database, listed)
    const unread = unionsOver(
      counted.map(tableOf),
      table => `SELECT COUNT(*) FROM ${table} WHERE is_read = 0`,
    )
    const results = await database.run(unread.map(sql => ({ sql })))
    for (const [place, count] of results.flatMap(({ rows }) => rows))
      bySession.set(counted[Number(place)]!, Number(count))
  }
}

let counts: UnreadCounts | undefined

/**
 * How many messages are unread in each conversation of the list. Every message asks for their sum: so they are kept, and
 * only those of conversations that have changed are counted anew.
 */
export const countUnread = latestOnly(async (): Promise<ReadonlyMap<string, number>> => {
  const database = await sessions.open()
  const known = counts?.database === database ? counts : undefined
  if (!known) counts?.changed.end()
  const current = known ?? new UnreadCounts(database)
  // Until it is known that all went well.
  counts = undefined
  try {
    await current.count(known && sessionsOf(current.changed.take()))
  } catch (error) {
    current.changed.end()
    throw error
  }
  counts = current
  return current.bySession
})
