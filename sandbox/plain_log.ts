import { inspect } from 'node:util'
import { toText } from './envelope'

/** With a sign-in, a grant or a code, whoever reads along could act for somebody else. */
const secretKey = /token$|.code$/i
const inOneLine = { breakLength: Infinity, compact: true, maxArrayLength: 2, maxStringLength: 60 }

/** Prints a line for what travels encrypted, and gives it back. What is empty or secret is left out. */
export function printPlain<T>(title: string, message: T): T {
  const told = (key: string, value: unknown) => (value === '' || secretKey.test(key) ? undefined : value)
  console.log(title, inspect(JSON.parse(toText(message ?? {}), told), inOneLine))
  return message
}
