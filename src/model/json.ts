/** A decoded JSON object. */
export type JsonMap = Record<string, unknown>

/** A value that isn't of the type its field has. */
export class FormatError extends Error {
  override name = 'FormatError'
}

/** How one field travels: what an absent or null value means, and both directions of a present one. */
export interface Field<T> {
  absent(key: string): T
  read(value: unknown, key: string): T
  write(value: T): unknown
}

/** A field that every such record has: without it the read fails. */
export const required = <T>(field: Field<T>): Field<T> => ({
  ...field,
  absent(key) {
    throw new FormatError(`${key}: missing`)
  },
})

/** A present value that doesn't pass counts as absent. */
export const onlyIf = <T>(counts: (value: unknown) => boolean, field: Field<T>): Field<T> => ({
  ...field,
  read: (value, key) => (counts(value) ? field.read(value, key) : field.absent(key)),
})

/** A field that is read and never written. */
export const readOnly = <T>(field: Field<T>): Field<T> => ({ ...field, write: () => undefined })

/** The empty text counts as absent. */
export const unlessEmpty = <T>(field: Field<T>) => onlyIf(value => value !== '', field)

function plain<T>(absent: () => T, isType: (value: unknown) => boolean, typeName: string): Field<T> {
  return {
    absent,
    read(value, key) {
      if (!isType(value)) throw new FormatError(`${key}: expected ${typeName}, got ${JSON.stringify(value)}`)
      return value as T
    },
    write: value => value,
  }
}

export const isMap = (value: unknown): value is JsonMap =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const text = (absent = '') =>
  plain(
    () => absent,
    value => typeof value === 'string',
    'a text',
  )
/** An id or cursor that only the server understands: whatever JSON type it comes in, it is kept as text. */
export const asText = (): Field<string> => ({
  ...text(),
  read: value => (typeof value === 'string' ? value : JSON.stringify(value)),
})
export const integer = (absent = 0) => plain(() => absent, Number.isInteger, 'an integer')
export const double = (absent = 0) =>
  plain(
    () => absent,
    value => typeof value === 'number',
    'a number',
  )
export const flag = (absent = false) =>
  plain(
    () => absent,
    value => typeof value === 'boolean',
    'true or false',
  )
/** A JSON object passed through as it is. */
export const map = () => plain<JsonMap>(() => ({}), isMap, 'an object')
/** Any JSON value passed through as it is. */
export const anything = () =>
  plain<unknown>(
    () => undefined,
    () => true,
    'anything',
  )

export function listOf<T>(item: Field<T>): Field<T[]> {
  return {
    absent: () => [],
    read(value, key) {
      if (!Array.isArray(value))
        throw new FormatError(`${key}: expected a list, got ${JSON.stringify(value)}`)
      return value.map((element, index) => item.read(element, `${key}[${index}]`))
    },
    write: value => value.map(element => item.write(element)),
  }
}

/** An object whose keys are ids. A Map, because a plain object reorders keys that look like numbers. */
export function mapOf<T>(item: Field<T>): Field<Map<string, T>> {
  return {
    absent: () => new Map(),
    read(value, key) {
      if (!isMap(value)) throw new FormatError(`${key}: expected an object, got ${JSON.stringify(value)}`)
      return new Map(Object.entries(value).map(([id, element]) => [id, item.read(element, `${key}.${id}`)]))
    },
    write: value => Object.fromEntries([...value].map(([id, element]) => [id, item.write(element)])),
  }
}

/** A nested record that is always there: read from `{}` when absent. */
export function record<T extends JsonRecord>(type: RecordType<T>): Field<T> {
  return {
    absent: () => type.fromJson({}),
    read: value => type.fromJson(value),
    write: value => value.toJson(),
  }
}

/** A nested record that may be missing: absent, null or the empty text; written as `whenAbsent`. */
export function optional<T extends JsonRecord>(
  type: RecordType<T>,
  whenAbsent: null | '' = null,
): Field<T | undefined> {
  return {
    absent: () => undefined,
    read: value => (value === '' ? undefined : type.fromJson(value)),
    write: value => value?.toJson() ?? whenAbsent,
  }
}

/** A member of an enumeration that travels as its index; outside the members it reads as `UnKnown`. */
export function indexOf<E extends number>(members: Record<string, string | E>): Field<E> {
  return {
    absent: () => 0 as E,
    read: (value, key) => memberAt<E>(members, integer().read(value, key)),
    write: value => value,
  }
}

export function memberAt<E extends number>(members: Record<string, string | number>, index: number): E {
  return (index in members ? index : 0) as E
}

/** Reads the value that a key has, or lacks. */
export const readValue = <T>(value: unknown, key: string, field: Field<T>): T =>
  value === undefined || value === null ? field.absent(key) : field.read(value, key)

/** Reads one key of a JSON object. */
export const readKey = <T>(json: JsonMap, key: string, field: Field<T>): T => readValue(json[key], key, field)

export type RecordType<T extends JsonRecord> = (new () => T) & Pick<typeof JsonRecord, 'fields' | 'fromJson'>
/** Tells types apart that differ in `readonly` alone. */
type IsSame<A, B> = (<U>() => U extends A ? 1 : 2) extends <U>() => U extends B ? 1 : 2 ? true : false
type IsReadonly<T, K extends keyof T> = IsSame<Pick<T, K>, { readonly [Key in K]: T[Key] }>
type Method = (...args: never) => unknown
/** All but the methods and getters. */
export type DataKey<T> = {
  [K in keyof T]-?: T[K] extends Method ? never : IsReadonly<T, K> extends true ? never : K
}[keyof T]
type FieldsOf<T, Apart> = { [K in Exclude<DataKey<T>, Apart>]: Field<T[K]> }

/** A copy of a record with other values. */
export const changed = <T extends object>(record: T, values: Partial<T>): T =>
  Object.assign(Object.create(Object.getPrototypeOf(record) as object) as T, record, values)

/**
 * A record that travels as JSON: its class declares the fields with the defaults of a record made here, and
 * `fields` says how each travels, in the order in which they are written.
 */
export abstract class JsonRecord {
  static fields: Record<string, Field<never>> = {}

  /** Checks a field table against its class. `Apart` names the fields that stand in another table, or don't travel. */
  protected static table<T extends JsonRecord, Apart extends keyof T = never>(fields: FieldsOf<T, Apart>) {
    return fields as unknown as Record<string, Field<never>>
  }

  static of<T extends JsonRecord>(this: new () => T, values: Partial<T>): T {
    return Object.assign(new this(), values)
  }

  static fromJson<T extends JsonRecord>(
    this: (new () => T) & { fields: typeof JsonRecord.fields },
    json: unknown,
  ): T {
    if (!isMap(json)) throw new FormatError(`${this.name}: expected an object, got ${JSON.stringify(json)}`)
    const result = new this()
    const { fields } = this
    // Not by `Object.entries`, which would take half of the time.
    for (const key in fields) result[key as keyof T] = readKey(json, key, fields[key]!)
    return result
  }

  toJson(): JsonMap {
    const { fields } = this.constructor as typeof JsonRecord
    const json: JsonMap = {}
    for (const [key, field] of Object.entries(fields)) {
      const value = field.write(this[key as keyof this] as never)
      if (value !== undefined) json[key] = value
    }
    return json
  }
}
