import { decryptByAES } from '../utils/encrypt'

const decoder = new TextDecoder('utf-8', { fatal: true })

/** What a pushed message says; nothing when it can't be read, which its handler reports. */
export function readPayload(payload: Uint8Array): string {
  try {
    return decryptByAES(decoder.decode(payload))
  } catch {
    return ''
  }
}
