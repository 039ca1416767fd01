import { isMap, readKey, required, type Field, FormatError } from '../model/json'
import { phone } from './phone'

/** What a call without a result answers. */
export const nothing: Field<void> = { absent() {}, read() {}, write() {} }

/** A map with exactly these keys. */
export function shape<T extends object>(fields: { [K in keyof T]: Field<T[K]> }): Field<T> {
  return {
    ...required<T>(nothing as never),
    read(value, key) {
      if (!isMap(value)) throw new FormatError(`${key}: expected a map, got ${JSON.stringify(value)}`)
      const entries = Object.entries<Field<unknown>>(fields)
      return Object.fromEntries(
        entries.map(([name, field]) => [name, readKey(value, name, required(field))]),
      ) as T
    },
  }
}

/** Calls on a named channel. The phone's failure is the caller's, and so is an answer of another type. */
export const methodChannel =
  (channel: string) =>
  async <T>(method: string, result: Field<T>, args?: object): Promise<T> =>
    result.read(await phone().invoke(channel, method, args), `${channel} ${method}`)
