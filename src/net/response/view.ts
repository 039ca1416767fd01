import {
  anything,
  isMap,
  type JsonRecord,
  listOf,
  readKey,
  record,
  required,
  text,
  type Field,
  type RecordType,
} from '../../model/json'
import { readableOf } from '../../utils/exceptions'
import { BaseResponse } from './base_response'

/** Getters of a view by name; each reads the key of its own name unless `from` names another. */
type Getters<T> = { [K in keyof T]: Field<T[K]> & { key?: string } }

/**
 * The base class of a typed reply: `class MediaResponse extends view({ media: one(Media) }) {}`. Nothing is read
 * before its getter is called, and every call reads anew, so its result belongs to the caller. A getter fails with
 * a `FormatError` when the server sent something else.
 */
export function view<T extends object>(getters: Getters<T>) {
  class View extends BaseResponse {}
  for (const [name, field] of Object.entries<Field<unknown> & { key?: string }>(getters))
    Object.defineProperty(View.prototype, name, {
      get(this: View) {
        return readKey(isMap(this.data) ? this.data : {}, field.key ?? name, field)
      },
    })
  return View as new (...envelope: ConstructorParameters<typeof BaseResponse>) => BaseResponse & Readonly<T>
}

export const from = <T>(key: string, field: Field<T>) => ({ ...field, key })

export const one = <T extends JsonRecord>(type: RecordType<T>) => required(record(type))
/** A list to be shown: one odd entry doesn't take the others with it. */
export const readable = <T extends JsonRecord>(type: RecordType<T>): Field<T[]> => ({
  ...listOf(record(type)),
  read: (value, key) => readableOf(listOf(anything()).read(value, key), entry => type.fromJson(entry)),
})
export const many = <T extends JsonRecord>(type: RecordType<T>) => required(readable(type))
/** A list that would be wrong without one of its entries, so it fails as a whole. */
export const all = <T extends JsonRecord>(type: RecordType<T>) => required(listOf(record(type)))
export const ids = required(listOf(text()))
