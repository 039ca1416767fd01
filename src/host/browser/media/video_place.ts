import { latin } from './photo_place'

// A phone's video tells where it was taken, too: beside its pictures, in parts that begin with their length and a name.
// The place is blanked where it stands, since a video counts the bytes up to its pictures.

interface Part {
  name: string
  /** In bytes: of what comes before its content, and of all. */
  head: number
  length: number
}

/** Those that consist of others, and those that hold a place and nothing else. */
const holders = ['moov', 'trak', 'udta']
const places = ['\xa9xyz', 'loci']
const unused = new TextEncoder().encode('free')
/** As some phones note it among other texts: "+39.9075+116.3972+044.000/". */
const placeInTexts = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-][\d.]+)?/g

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

function blankPlaces(bytes: Uint8Array) {
  let part: Part | undefined
  for (let at = 0; (part = partAt(bytes, at, bytes.length - at)); at += part.length) {
    const content = bytes.subarray(at + part.head, at + part.length)
    if (holders.includes(part.name)) blankPlaces(content)
    if (places.includes(part.name)) {
      bytes.set(unused, at + 4)
      content.fill(0)
    }
    if (part.name === 'meta')
      for (const { 0: place, index } of latin(content).matchAll(placeInTexts))
        content.fill(' '.charCodeAt(0), index, index + place.length)
  }
}

/** Only its table of contents is read: a video may have gigabytes. One that can't be read stays as it is. */
export async function videoWithoutPlace(file: Blob): Promise<Blob> {
  const read = async (start: number, end: number) =>
    new Uint8Array(await file.slice(start, end).arrayBuffer())
  const pieces: Blob[] = []
  let done = 0
  let part: Part | undefined
  try {
    for (let at = 0; (part = partAt(await read(at, at + 16), 0, file.size - at)); at += part.length) {
      if (part.name !== 'moov') continue
      const contents = await read(at, at + part.length)
      blankPlaces(contents)
      pieces.push(file.slice(done, at), new Blob([contents]))
      done = at + part.length
    }
  } catch {
    return file
  }
  if (!pieces.length) return file
  return new Blob([...pieces, file.slice(done)], { type: file.type })
}
