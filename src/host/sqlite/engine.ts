import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlValue, Statement, StatementResult } from '../../channel/phone'

const mostPrepared = 100

const utf8 = new TextDecoder('utf-8', { ignoreBOM: true })

/** SQLite's own functions that tell of one value of the current row. A text is given by its address. */
type ColumnFunctions = Record<
  `sqlite3_column_${'type' | 'double' | 'text' | 'bytes'}`,
  (statement: number, column: number) => number
>

/**
 * Runs a statement to its end. The library's `get` converts the arguments of each call anew, which takes ten times as
 * long as the query: so the values are asked of SQLite itself.
 */
function readRows({ capi, wasm }: Sqlite3Static, prepared: PreparedStatement): SqlValue[][] {
  const columns = wasm.exports as ColumnFunctions
  const statement = prepared.pointer!
  const valueAt = (column: number): SqlValue => {
    const type = columns.sqlite3_column_type(statement, column)
    if (type === capi.SQLITE_NULL) return null
    if (type === capi.SQLITE_INTEGER || type === capi.SQLITE_FLOAT)
      return columns.sqlite3_column_double(statement, column)
    const start = columns.sqlite3_column_text(statement, column)
    const length = columns.sqlite3_column_bytes(statement, column)
    return length ? utf8.decode(wasm.heap8u().subarray(start, start + length)) : ''
  }
  const rows: SqlValue[][] = []
  let indexes: number[] | undefined
  while (prepared.step()) {
    // Only the first step adapts the statement to a changed schema.
    indexes ??= [...Array(prepared.columnCount).keys()]
    rows.push(indexes.map(valueAt))
  }
  return rows
}

/** An open database. Preparing a statement can take longer than running it: the latest ones are kept. */
export class SqliteFile {
  /** By their SQL, the latest used last. SQLite adapts them when the schema changes. */
  readonly #prepared = new Map<string, PreparedStatement>()

  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly database: Database,
  ) {}

  /** Runs statements, as one transaction when there are several. */
  run(statements: Statement[]): StatementResult[] {
    const runAll = () => statements.map(statement => this.#run(statement))
    return statements.length > 1 ? this.database.transaction(runAll) : runAll()
  }

  close() {
    // With all that was prepared.
    this.database.close()
  }

  #run({ sql, args }: Statement): StatementResult {
    const prepared = this.#prepared.get(sql) ?? this.database.prepare(sql)
    this.#prepared.delete(sql)
    try {
      if (args?.length) prepared.bind(args)
      const rows = readRows(this.sqlite, prepared)
      const result = {
        // Reading the names takes longer than most queries that find nothing.
        columns: rows.length ? prepared.getColumnNames() : [],
        rows,
        changes: this.database.changes(),
        lastInsertRowId: Number(this.sqlite.capi.sqlite3_last_insert_rowid(this.database)),
      }
      this.#prepared.set(sql, prepared.reset(true))
      for (const [oldest, unused] of this.#prepared) {
        if (this.#prepared.size <= mostPrepared) break
        this.#prepared.delete(oldest)
        unused.finalize()
      }
      return result
    } catch (error) {
      prepared.finalize()
      throw error
    }
  }
}
