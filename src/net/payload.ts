import { decryptByAES } from '../utils/encrypt'

const decoder = new TextDecoder('utf-8', { fatal: true })

/** What a pushed message says; nothing when it can't be read, on which its handler fails. */
export function readPayload(payload: Uint8Array): string {
  try {
    return decryptByAES(decoder.decode(payload))
  } catch {
    return ''
  }
}
