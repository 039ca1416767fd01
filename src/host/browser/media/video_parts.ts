import { latin } from './photo_place'

// A phone's video is made of parts that begin with their length and a name. Some consist of others.

interface Part {
  name: string
  /** In bytes: of what comes before its content, and of all. */
  head: number
  length: number
}

/** Nothing where no part begins. One without a length takes all the room that is left. */
function partAt(bytes: Uint8Array, at: number, room: number): Part | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset + at, Math.min(16, bytes.length - at))
  if (view.byteLength < 8) return undefined
  const short = view.getUint32(0)
  const isLong = short === 1 && view.byteLength === 16
  const head = isLong ? 16 : 8
  const length = isLong ? Number(view.getBigUint64(8)) : short || room
  const name = latin(bytes.subarray(at + 4, at + 8))
  return length < head ? undefined : { name, head, length: Math.min(length, room) }
}

/** Those that `bytes` consist of. What is written into a part's content changes `bytes`. */
export function* partsOf(bytes: Uint8Array) {
  let part: Part | undefined
  for (let at = 0; (part = partAt(bytes, at, bytes.length - at)); at += part.length)
    yield { name: part.name, at, content: bytes.subarray(at + part.head, at + part.length) }
}

/**
 * Lets `change` write into a video's table of contents, whose length has to stay: a video counts the bytes up to its
 * pictures. Nothing else is read, since it may have gigabytes. One that can't be read stays as it is.
 */
export async function changeContents(file: Blob, change: (contents: Uint8Array) => void): Promise<Blob> {
  const read = async (start: number, end: number) =>
    new Uint8Array(await file.slice(start, end).arrayBuffer())
  const pieces: Blob[] = []
  let done = 0
  let part: Part | undefined
  try {
    for (let at = 0; (part = partAt(await read(at, at + 16), 0, file.size - at)); at += part.length) {
      if (part.name !== 'moov') continue
      const contents = await read(at, at + part.length)
      change(contents)
      pieces.push(file.slice(done, at), new Blob([contents]))
      done = at + part.length
    }
  } catch {
    return file
  }
  if (!pieces.length) return file
  return new Blob([...pieces, file.slice(done)], { type: file.type })
}
