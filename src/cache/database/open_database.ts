import type { StatementResult } from '../../channel/phone'
import type { Database, Row } from './database'

let open: Database | undefined

/** The signed-in user's database, for the stores. Fails while nobody's is open. */
export function getDb(): Database {
  if (!open) throw new Error('No database is open')
  return open
}

/** For `DatabaseManager` alone. */
export function setDb(database: Database | undefined) {
  open = database
}

/** For what each database needs once, and again only after a failure. */
export function onceForEach<T>(
  prepare: (database: Database) => Promise<T>,
): (database: Database) => Promise<T> {
  const prepared = new WeakMap<Database, Promise<T>>()
  return database => {
    const known = prepared.get(database)
    if (known) return known
    const result = prepare(database)
    prepared.set(database, result)
    result.catch(() => prepared.delete(database))
    return result
  }
}

/**
 * Splits the rows of a join into one row for each joined table. In the query each table's columns follow a marker,
 * an empty text named after its section: `SELECT '' AS chat, chat.*, '' AS sender, sender.* …`. A left join that
 * found nothing gives a section of nulls.
 */
export function queryDataToObjectMaps<Section extends string>(
  sections: readonly Section[],
  { columns, rows }: Pick<StatementResult, 'columns' | 'rows'>,
): Record<Section, Row>[] {
  const isMarker = (column: string): column is Section => (sections as readonly string[]).includes(column)
  if (rows.length && !isMarker(columns[0]!))
    throw new Error(`${columns[0]} is none of ${sections.join(', ')}`)
  return rows.map(row => {
    const split = {} as Record<Section, Row>
    let section: Row = {}
    columns.forEach((column, index) => {
      if (isMarker(column)) split[column] = section = {}
      else section[column] = row[index]!
    })
    return split
  })
}
