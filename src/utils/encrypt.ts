import { cbc } from '@noble/ciphers/aes.js'
import { configuration } from './configuration'

// Synchronous on purpose: pushed messages keep their order, and a message takes a fraction of a millisecond.
const cipher = () => cbc(configuration.cipherKey, configuration.cipherVector)

export function encryptByAES(plain: string): string {
  return toBase64(cipher().encrypt(new TextEncoder().encode(plain)))
}

// A text may begin with a byte order mark of its own.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/** Throws when the text isn't Base64, isn't whole blocks or was encrypted with another key. */
export function decryptByAES(encrypted: string): string {
  return decoder.decode(cipher().decrypt(fromBase64(encrypted)))
}

function toBase64(bytes: Uint8Array): string {
  let binary = ''
  // In pieces, since a call takes only so many arguments.
  for (let start = 0; start < bytes.length; start += 0x8000)
    binary += String.fromCharCode(...bytes.subarray(start, start + 0x8000))
  return btoa(binary)
}

export function fromBase64(encoded: string): Uint8Array<ArrayBuffer> {
  const binary = atob(encoded)
  const bytes = new Uint8Array(binary.length)
  // Ten times as fast as `Uint8Array.from`, which every pushed message would feel.
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}
