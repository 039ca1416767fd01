import { JsonRecord } from '../src/model/json'
import { decryptByAES, encryptByAES } from '../src/utils/encrypt'
import { Refusal } from './api'

/** JSON as it travels: records by their own `toJson`, Maps as objects. */
export const toText = (value: unknown) =>
  JSON.stringify(value, (_key, inner: unknown) => {
    if (inner instanceof JsonRecord) return inner.toJson()
    return inner instanceof Map ? Object.fromEntries(inner) : inner
  })

export const toPlain = (value: unknown): unknown => JSON.parse(toText(value ?? {}))

/** Even a bare success carries something encrypted: the app takes a missing `data` for a broken reply. */
export const success = (data: unknown, msg = '') =>
  toText({ code: 0, msg, data: encryptByAES(toText(data ?? {})) })

/** What a phone encrypted; nothing for any other text. */
export function decrypted(text: string): string | undefined {
  try {
    return decryptByAES(text)
  } catch {
    return undefined
  }
}

export function failure(error: unknown): string {
  if (error instanceof Refusal) return toText({ code: error.code, msg: error.msg, data: error.data })
  console.error(error)
  return toText({ code: 5000, msg: '服务器开小差了', data: null })
}
