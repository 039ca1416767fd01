import { crc32 } from 'node:zlib'
import { expect, test } from 'vitest'
import { withoutPlace } from './photo_place'

/** An upright photo's notes: its turn (6), and a place whose latitude is 39° 54′ 27″. */
function exif(isLittle: boolean) {
  const view = new DataView(new ArrayBuffer(92))
  const write16 = (at: number, ...values: number[]) =>
    values.forEach((value, index) => view.setUint16(at + index * 2, value, isLittle))
  const write32 = (at: number, ...values: number[]) =>
    values.forEach((value, index) => view.setUint32(at + index * 4, value, isLittle))
  write16(0, isLittle ? 0x4949 : 0x4d4d, 42)
  write32(4, 8)
  write16(8, 2, 0x0112, 3)
  write32(14, 1)
  write16(18, 6)
  write16(22, 0x8825, 4)
  write32(26, 1, 38)
  write16(38, 1, 2, 5)
  write32(44, 3, 56)
  write32(56, 39, 1, 54, 1, 27, 1)
  return Buffer.from(view.buffer)
}

const xmp = `<x exif:GPSLatitude="39,54.45N" tiff:Make="A"><exif:GPSLongitude>116,23E</exif:GPSLongitude></x>`
const pixels = Buffer.from([0xff, 0xda, 0, 2, 39, 0, 0, 0, 54])

const size = (length: number, bytes: number, isLittle = false) => {
  const buffer = Buffer.alloc(bytes)
  if (isLittle) buffer.writeUIntLE(length, 0, bytes)
  else buffer.writeUIntBE(length, 0, bytes)
  return buffer
}
const join = (...parts: (string | Buffer)[]) => Buffer.concat(parts.map(part => Buffer.from(part as string)))
const jpegPart = (content: Buffer) => join(Buffer.from([0xff, 0xe1]), size(content.length + 2, 2), content)
const webpPart = (name: string, content: Buffer) =>
  join(name, size(content.length, 4, true), content, Buffer.alloc(content.length % 2))
const pngPart = (name: string, content: Buffer) =>
  join(size(content.length, 4), name, content, size(crc32(join(name, content)), 4))

/** Each format with the notes that it is given. */
const formats = {
  jpeg: (notes: Buffer, text: Buffer) =>
    join(Buffer.from([0xff, 0xd8]), jpegPart(join('Exif\0\0', notes)), jpegPart(text), pixels),
  webp: (notes: Buffer, text: Buffer) =>
    join('RIFF\0\0\0\0WEBP', webpPart('VP8 ', pixels), webpPart('EXIF', notes), webpPart('XMP ', text)),
  png: (notes: Buffer, text: Buffer) =>
    join(
      Buffer.from('89504e470d0a1a0a', 'hex'),
      pngPart('eXIf', notes),
      pngPart('iTXt', text),
      pngPart('IDAT', pixels),
    ),
}

test.each(Object.entries(formats))('a %s loses its place, and nothing else', async (_, make) => {
  for (const isLittle of [true, false]) {
    const notes = exif(isLittle)
    const photo = make(notes, Buffer.from(xmp))
    const sent = Buffer.from(await (await withoutPlace(new Blob([photo]))).arrayBuffer())
    const placeless = Buffer.from(notes).fill(0, 38)
    const text = xmp.replace(/exif:GPSLatitude="[^"]*"|<exif.*exif:GPSLongitude>/g, place =>
      ' '.repeat(place.length),
    )
    expect(sent.equals(make(placeless, Buffer.from(text)))).toBe(true)
  }
})

test.each([
  ['can’t be read', exif(true).fill(0xff, 30, 34)],
  // Thousands of such places would take for ever.
  ['tell of a place that is longer than they are', exif(true).fill(1, 45, 46)],
])('notes that %s go as a whole', async (_, notes) => {
  const sent = await withoutPlace(new Blob([formats.jpeg(notes, Buffer.alloc(0))]))
  const empty = Buffer.alloc(notes.length + 6)
  expect(Buffer.from(await sent.arrayBuffer()).includes(empty)).toBe(true)
})

test('a picture that has no notes stays as it is', async () => {
  const drawing = new Blob(['GIF89a'])
  expect(await withoutPlace(drawing)).toBe(drawing)
})

const parts = ['a', 'a:GPS', '<a:GPS', '<a:GPSb>', 'a:GPSb="', 'a:GPSb= ']

test.each(parts)('a picture with notes made of "%s" holds nobody up', async part => {
  for (const text of [part.repeat(1e5), part + 'b'.repeat(1e5), part + ' '.repeat(1e5)]) {
    const photo = new Blob([formats.webp(exif(true), Buffer.from(text))])
    const start = performance.now()
    await withoutPlace(photo)
    // A search that begins anew at every letter takes some ten seconds.
    expect(performance.now() - start).toBeLessThan(4000)
  }
})
