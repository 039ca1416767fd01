import type { Database } from '@sqlite.org/sqlite-wasm'
import type { SqlValue, Statement, StatementResult } from '../../channel/phone'

/** Runs statements on an open database, as one transaction when there are several. */
export function runStatements(database: Database, statements: Statement[]): StatementResult[] {
  const runAll = () => statements.map(statement => runStatement(database, statement))
  return statements.length > 1 ? database.transaction(runAll) : runAll()
}

function runStatement(database: Database, { sql, args }: Statement): StatementResult {
  const columns: string[] = []
  const rows: SqlValue[][] = []
  database.exec({
    sql,
    bind: args?.length ? args : undefined,
    rowMode: 'array',
    columnNames: columns,
    resultRows: rows,
  })
  return {
    columns,
    rows,
    changes: database.changes(),
    lastInsertRowId: Number(database.selectValue('SELECT last_insert_rowid()')),
  }
}
