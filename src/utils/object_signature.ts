import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/** What a grant of the server holds under `token`: whoever has it can sign addresses of stored objects. */
export interface ObjectToken {
  /** Where the storage is: scheme, host and port. An object's key is its path there. */
  url: string
  id: string
  secret: string
}

/** The address under which an object can be fetched (or, with an upload grant, put) until `expires`, in Unix seconds. */
export function signedObjectUrl({ url, id, secret }: ObjectToken, key: string, expires: number): string {
  const path = key.split('/').map(encodeURIComponent).join('/')
  return `${url}/${path}?${new URLSearchParams({ grant: id, expires: `${expires}`, sig: objectSignature(secret, key, expires) })}`
}

export const objectSignature = (secret: string, key: string, expires: number) =>
  bytesToHex(hmac(sha256, utf8ToBytes(secret), utf8ToBytes(`${key}\n${expires}`)))
