import type { SqlDatabase, SqlValue, Statement, StatementResult } from '../../channel/phone'
import { isFull } from '../../utils/full_phone'
import { showErrorSnackBar } from '../../utils/message'
import { noteChanges } from './changed_conversations'

export type Row = Record<string, SqlValue>
/** What a record gives a column: truth values are stored as 0 and 1. */
export type Values = Record<string, SqlValue | boolean>
export type Conflict = 'IGNORE' | 'REPLACE'

export interface Query {
  columns?: string[]
  where?: string
  args?: SqlValue[]
  orderBy?: string
  limit?: number
  offset?: number
}

/** The `user_version` of a file in which damage was met: whoever opens it next looks whether it can still serve. */
export const damagedVersion = -1

export const isDamaged = (error: unknown) => /SQLITE_(CORRUPT|NOTADB)/.test(String(error))

/** One placeholder for each value of an IN clause. */
export const placeholders = (values: unknown[]) => values.map(() => '?').join(', ')

const stored = (value: SqlValue | boolean): SqlValue => (typeof value === 'boolean' ? Number(value) : value)

export function selectStatement(
  table: string,
  { columns, where, args, orderBy, limit, offset }: Query = {},
): Statement {
  const clauses = [
    where && `WHERE ${where}`,
    orderBy && `ORDER BY ${orderBy}`,
    limit !== undefined && `LIMIT ${limit}`,
    offset !== undefined && `OFFSET ${offset}`,
  ]
  return {
    sql: `SELECT ${columns?.join(', ') ?? '*'} FROM ${table} ${clauses.filter(Boolean).join(' ')}`,
    args,
  }
}

export function insertStatement(table: string, values: Values, conflict?: Conflict): Statement {
  const columns = Object.keys(values)
  return {
    sql: `INSERT ${conflict ? `OR ${conflict} ` : ''}INTO ${table} (${columns.join(', ')}) VALUES (${placeholders(columns)})`,
    args: Object.values(values).map(stored),
  }
}

export function updateStatement(
  table: string,
  values: Values,
  where: string,
  args: SqlValue[] = [],
): Statement {
  const changes = Object.keys(values).map(column => `${column} = ?`)
  return {
    sql: `UPDATE ${table} SET ${changes.join(', ')} WHERE ${where}`,
    args: [...Object.values(values).map(stored), ...args],
  }
}

export const toRows = ({ columns, rows }: Pick<StatementResult, 'columns' | 'rows'>): Row[] =>
  rows.map(values => {
    const row: Row = {}
    columns.forEach((column, index) => (row[column] = values[index]!))
    return row
  })

/**
 * The signed-in user's database as the stores use it. Values of records, of the server and of people reach SQL
 * only as arguments.
 */
export class Database {
  /** Once it has been set up, and until damage is met. */
  isSound = false

  constructor(private readonly file: SqlDatabase) {}

  async execute(sql: string, args?: SqlValue[]): Promise<void> {
    await this.run([{ sql, args }])
  }

  async rawQuery(sql: string, args?: SqlValue[]): Promise<Row[]> {
    return toRows(await this.rawRows(sql, args))
  }

  /** Rows as arrays beside their column names, for joins that repeat a name. */
  async rawRows(sql: string, args?: SqlValue[]) {
    const [result] = await this.run([{ sql, args }])
    return result!
  }

  query(table: string, query?: Query): Promise<Row[]> {
    const { sql, args } = selectStatement(table, query)
    return this.rawQuery(sql, args)
  }

  /** Gives the new row's id. */
  async insert(table: string, values: Values, conflict?: Conflict): Promise<number> {
    const [result] = await this.run([insertStatement(table, values, conflict)])
    return result!.lastInsertRowId
  }

  /** Gives the number of changed rows. */
  async update(table: string, values: Values, where: string, args?: SqlValue[]): Promise<number> {
    const [result] = await this.run([updateStatement(table, values, where, args)])
    return result!.changes
  }

  async delete(table: string, where = '1', args?: SqlValue[]): Promise<void> {
    await this.run([{ sql: `DELETE FROM ${table} WHERE ${where}`, args }])
  }

  /** All or nothing. */
  async batch(statements: Statement[]): Promise<void> {
    if (statements.length) await this.run(statements)
  }

  /** As `batch`, and gives what each statement gave: several queries in one trip to SQLite. */
  run(statements: Statement[]): Promise<StatementResult[]> {
    const results = this.file.run(statements)
    results.then(
      given => noteChanges(statements, given),
      (error: unknown) => {
        noteChanges(statements)
        if (isFull(error)) showErrorSnackBar('手机存储空间不足，消息无法保存，请清理缓存')
        if (this.isSound && isDamaged(error)) this.#noteDamage()
      },
    )
    return results
  }

  /** Some questions may still be answered. What was pushed into the damaged part comes again after the next start. */
  #noteDamage() {
    this.isSound = false
    this.file.run([{ sql: `PRAGMA user_version = ${damagedVersion}` }]).catch(() => {})
    showErrorSnackBar('本机的聊天记录已损坏，请关闭应用后重新打开')
  }

  close(): Promise<void> {
    return this.file.close()
  }
}
