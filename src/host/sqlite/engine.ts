import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlValue, Statement, StatementResult } from '../../channel/phone'

/** Runs statements on an open database, as one transaction when there are several. */
export function runStatements(
  sqlite: Sqlite3Static,
  database: Database,
  statements: Statement[],
): StatementResult[] {
  const runAll = () => statements.map(statement => runStatement(sqlite, database, statement))
  return statements.length > 1 ? database.transaction(runAll) : runAll()
}

function runStatement(
  { capi }: Sqlite3Static,
  database: Database,
  { sql, args }: Statement,
): StatementResult {
  const columns: string[] = []
  const rows: (SqlValue | bigint)[][] = []
  database.exec({
    sql,
    bind: args?.length ? args : undefined,
    rowMode: 'array',
    columnNames: columns,
    resultRows: rows,
  })
  // SQLite's form of integers from 2^53 on, which no reader expects.
  for (const row of rows)
    for (let index = 0; index < row.length; index++)
      if (typeof row[index] === 'bigint') row[index] = Number(row[index])
  return {
    columns,
    rows: rows as SqlValue[][],
    changes: database.changes(),
    lastInsertRowId: Number(capi.sqlite3_last_insert_rowid(database)),
  }
}
