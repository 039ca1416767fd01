import type { SqlValue, Statement } from '../../channel/phone'
import { type Field, type JsonRecord, readValue, type RecordType } from '../../model/json'
import { insertStatement, placeholders, selectStatement, toRows } from './database'
import type { Database, Query, Row } from './database'
import { getDb, onceForEach } from './open_database'

/** JSON is kept as its text, a truth value as 0 or 1. Only SQL's own types may be followed by a constraint. */
type ColumnType = 'JSON' | 'FLAG' | `${'TEXT' | 'INTEGER'}${'' | ` ${string}`}`

/**
 * By column name, its type. The column holds the field of the same name, `created_at` that of `createdAt`; another
 * field is named before the type, and '' means none.
 */
export type Columns = Record<string, ColumnType | [field: string, type: ColumnType]>

/** A column that holds a field, with its place among those that do. */
interface Column {
  column: string
  field: string
  type: string
  index: number
}

const camelCase = (column: string) => column.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())

const nameOf = (column: string) => column.split(' ')[0]!

/** A table of the open database, made when it is first needed. */
export class Table {
  /** Asked first, since a sign-out can close the database during each further wait. */
  readonly #madeIn = new WeakSet<Database>()

  constructor(
    readonly name: string,
    /** Each with its type. One that is added later is added to the phones' tables, too, and so can't be UNIQUE. */
    private readonly columns: string[],
    private readonly rowId = 'INTEGER PRIMARY KEY',
  ) {}

  /**
   * By name, and in this order: a table that an earlier version of the app has made may have another one, which counts
   * where several tables are read as one.
   */
  get columnNames(): string[] {
    return ['id', ...this.columns.map(nameOf)]
  }

  get create(): Statement {
    return { sql: `CREATE TABLE IF NOT EXISTS ${this.name} (id ${this.rowId}, ${this.columns.join(', ')})` }
  }

  /** The database with this table in it. Use it for the whole operation: another user's may be open by its end. */
  async open(): Promise<Database> {
    const database = getDb()
    if (!this.#madeIn.has(database)) {
      await this.#makeIn(database)
      this.#madeIn.add(database)
    }
    return database
  }

  /** An earlier version of the app may have made the table with fewer columns. */
  readonly #makeIn = onceForEach(async database => {
    const [, info] = await database.run([this.create, { sql: `PRAGMA table_info(${this.name})` }])
    await database.batch(this.addMissing(new Set(toRows(info!).map(({ name }) => name))))
  })

  /** For a table that has only these columns. */
  addMissing(names: ReadonlySet<unknown>): Statement[] {
    const missing = this.columns.filter(column => !names.has(nameOf(column)))
    return missing.map(column => ({ sql: `ALTER TABLE ${this.name} ADD COLUMN ${column}` }))
  }

  /** Writes a whole row in the place of the one with the same key. */
  put(key: string, row: Row): Statement {
    const columns = Object.keys(row)
    const rowId = `(SELECT id FROM ${this.name} WHERE ${key} = ?)`
    return {
      sql: `INSERT OR REPLACE INTO ${this.name} (id, ${columns.join(', ')}) VALUES (${rowId}, ${placeholders(columns)})`,
      args: [row[key]!, ...Object.values(row)],
    }
  }

  /** What a full synchronisation does: nothing but these rows is left. */
  replaceAll(rows: Row[]): Statement[] {
    const inserts = rows.map(row => insertStatement(this.name, row, 'REPLACE'))
    return [this.create, { sql: `DELETE FROM ${this.name}` }, ...inserts]
  }
}

/** A table that holds records of one kind: says once how fields lie in columns, for writing and for reading. */
export class RecordTable<T extends JsonRecord> extends Table {
  readonly #columns: Column[]
  /** All that the record has, also those that no column holds. */
  readonly #fields: { key: string; field: Field<never>; column?: Column }[]

  constructor(
    name: string,
    private readonly type: RecordType<T>,
    columns: Columns,
    rowId?: string,
  ) {
    const entries = Object.entries(columns).map(([column, type]) => {
      const [field, columnType] = typeof type === 'string' ? [camelCase(column), type] : type
      return { column, field, type: columnType }
    })
    const sqlType = (type: string) => type.replace('JSON', 'TEXT').replace('FLAG', 'INTEGER')
    super(
      name,
      entries.map(({ column, type }) => `${column} ${sqlType(type)}`),
      rowId,
    )
    this.#columns = entries.filter(({ field }) => field).map((entry, index) => ({ ...entry, index }))
    this.#fields = Object.entries(type.fields).map(([key, field]) => ({
      key,
      field,
      column: this.#columns.find(column => column.field === key),
    }))
  }

  toMap(record: T): Row {
    const json = record.toJson()
    return Object.fromEntries(
      this.#columns.map(({ column, field, type }) => [column, toSql(json[field], type)]),
    )
  }

  toObject(row: Row): T {
    return this.#read(({ column }) => row[column])
  }

  async find(query?: Omit<Query, 'columns'>): Promise<T[]> {
    const database = await this.open()
    const columns = this.#columns.map(({ column }) => column)
    const { sql, args } = selectStatement(this.name, { ...query, columns })
    const { rows } = await database.rawRows(sql, args)
    return rows.map(values => this.#read(({ index }) => values[index]))
  }

  /** Straight into the record: by way of a row and its JSON, 2,000 people took three times as long. */
  #read(valueOf: (column: Column) => SqlValue | undefined): T {
    const record = new this.type()
    for (const { key, field, column } of this.#fields)
      record[key as keyof T] = readValue(column && fromSql(valueOf(column), column.type), key, field)
    return record
  }
}

function fromSql(value: SqlValue | undefined, type: string): unknown {
  if (type === 'JSON' && value) return JSON.parse(String(value))
  return type === 'FLAG' ? value === 1 : value
}

function toSql(value: unknown, type: string): SqlValue {
  if (type === 'JSON') return value ? JSON.stringify(value) : ''
  return type === 'FLAG' ? Number(value) : (value as SqlValue)
}

/** The rows whose column holds one of the values. They are bound as one JSON text: a statement has room for 32,766. */
export const oneOf = (column: string, values: SqlValue[]) => ({
  where: `${column} IN (SELECT value FROM json_each(?))`,
  args: [JSON.stringify(values)],
})

/** The rows whose column contains what somebody typed, in which "%" and "_" are signs like any other. */
export const contains = (column: string, key: string) => ({
  where: `${column} LIKE ? ESCAPE '\\'`,
  args: [`%${key.replace(/[\\%_]/g, '\\$&')}%`],
})
