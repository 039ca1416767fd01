import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlValue, Statement, StatementResult } from '../../channel/phone'

const mostPrepared = 100

/** Integers from 2^53 on come in a form that no reader expects. */
const toValue = (value: unknown) => (typeof value === 'bigint' ? Number(value) : value) as SqlValue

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
      const rows: SqlValue[][] = []
      while (prepared.step()) rows.push(prepared.get([]).map(toValue))
      const result = {
        columns: prepared.columnCount ? prepared.getColumnNames() : [],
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
