import { extensionOf } from '../../../utils/file_type'

// A camera's file tells where it was taken, in the notes beside its pixels: as Exif, and sometimes again as XMP. Both
// are blanked in their places, so that everything else stays as it is.

/** From its first byte to the one after its last. */
type Range = [start: number, end: number]

/** A character for each byte. */
export const latin = (bytes: Uint8Array) => new TextDecoder('latin1').decode(bytes)
const nameAt = (bytes: Uint8Array, at: number) => latin(bytes.subarray(at, at + 4))

/** Where a JPEG's notes lie. All stand before the pixels. */
function notesInJpeg(bytes: Uint8Array): Range[] {
  const view = new DataView(bytes.buffer)
  const found: Range[] = []
  for (let at = 2; at + 4 <= bytes.length && bytes[at] === 0xff && bytes[at + 1] !== 0xda;) {
    const end = at + 2 + view.getUint16(at + 2)
    if (bytes[at + 1] === 0xe1) found.push([at + 4, end])
    at = end
  }
  return found
}

function notesInWebp(bytes: Uint8Array): Range[] {
  const view = new DataView(bytes.buffer)
  const found: Range[] = []
  for (let at = 12; at + 8 <= bytes.length;) {
    const length = view.getUint32(at + 4, true)
    if (['EXIF', 'XMP '].includes(nameAt(bytes, at))) found.push([at + 8, at + 8 + length])
    at += 8 + length + (length % 2)
  }
  return found
}

function notesInPng(bytes: Uint8Array): Range[] {
  const view = new DataView(bytes.buffer)
  const found: Range[] = []
  for (let at = 8; at + 12 <= bytes.length;) {
    const end = at + 8 + view.getUint32(at)
    if (['eXIf', 'iTXt'].includes(nameAt(bytes, at + 4))) found.push([at + 8, end])
    at = end + 4
  }
  return found
}

const notesIn: Record<string, (bytes: Uint8Array) => Range[]> = {
  jpg: notesInJpeg,
  webp: notesInWebp,
  png: notesInPng,
}

const placeTag = 0x8825
/** In bytes, by the number that stands for a kind of value. */
const valueSizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]

/** Empties the list of values that tells the place, and the values that lie elsewhere. */
function blankExif(notes: Uint8Array) {
  const start = latin(notes.subarray(0, 6)) === 'Exif\0\0' ? 6 : 0
  const order = latin(notes.subarray(start, start + 2))
  if (order !== 'II' && order !== 'MM') return
  const exif = notes.subarray(start)
  const view = new DataView(exif.buffer, exif.byteOffset, exif.length)
  const isLittle = order === 'II'
  // What tells the same place again and again would take for ever.
  let left = notes.length
  const blank = (at: number, length: number) => {
    left -= length
    if (left < 0) throw new RangeError('More than the notes hold')
    exif.fill(0, at, at + length)
  }
  const entriesAt = (list: number) =>
    Array.from({ length: view.getUint16(list, isLittle) }, (_, index) => list + 2 + index * 12)
  for (const pointer of entriesAt(view.getUint32(4, isLittle))) {
    if (view.getUint16(pointer, isLittle) !== placeTag) continue
    const list = view.getUint32(pointer + 8, isLittle)
    const entries = entriesAt(list)
    for (const entry of entries) {
      const size =
        (valueSizes[view.getUint16(entry + 2, isLittle)] ?? 0) * view.getUint32(entry + 4, isLittle)
      const value = view.getUint32(entry + 8, isLittle)
      if (size > 4) blank(value, size)
    }
    blank(list, 2 + entries.length * 12)
  }
}

/** Written so that no notes, however odd, are searched twice: they may have megabytes. */
const placeInXmp = /(?<![\w-])[\w-]+:GPS\w+\s*=\s*("[^"]*"|'[^']*')|<([\w-]+:GPS\w+)\b[^<>]*>[^<]*<\/\2>/g

function blankXmp(notes: Uint8Array) {
  for (const { 0: place, index } of latin(notes).matchAll(placeInXmp))
    notes.fill(' '.charCodeAt(0), index, index + place.length)
}

/** The check sum that ends each part of a PNG. */
function crc32(bytes: Uint8Array): number {
  let sum = -1
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0)
  }
  return ~sum >>> 0
}

/** A photo without the place where it was taken. Its pixels, and the turn that the camera has noted, stay. */
export async function withoutPlace(file: Blob): Promise<Blob> {
  const type = await extensionOf(file)
  const findNotes = notesIn[type]
  if (!findNotes) return file
  const bytes = new Uint8Array(await file.arrayBuffer())
  for (const [start, end] of findNotes(bytes)) {
    const notes = bytes.subarray(start, end)
    try {
      blankExif(notes)
    } catch {
      // Notes that nobody can read may still hold the place.
      notes.fill(0)
    }
    blankXmp(notes)
    if (type === 'png') new DataView(bytes.buffer).setUint32(end, crc32(bytes.subarray(start - 4, end)))
  }
  return new Blob([bytes], { type: file.type })
}
