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

test('notes that can’t be read go as a whole; what has none stays as it is', async () => {
  const notes = exif(true).fill(0xff, 30, 34)
  const sent = await withoutPlace(new Blob([formats.jpeg(notes, Buffer.alloc(0))]))
  expect(Buffer.from(await sent.arrayBuffer()).includes(notes.subarray(56, 80))).toBe(false)
  const drawing = new Blob(['GIF89a'])
  expect(await withoutPlace(drawing)).toBe(drawing)
})

/** Notes that tell a place 65,535 times, each time with the same megabytes. */
function endlessExif() {
  const entry = join(size(1, 2, true), size(7, 2, true), size(4e6, 4, true), size(8e5, 4, true))
  const list = join(size(0xffff, 2), ...Array<Buffer>(0xffff).fill(entry))
  return join(exif(true).subarray(0, 38), list, Buffer.alloc(5e6))
}
const parts = ['a', 'a:GPS', '<a:GPS', '<a:GPSb>', 'a:GPSb="', 'a:GPSb= ']

test.each([
  ...parts.flatMap(part => [part.repeat(1e5), part + 'b'.repeat(1e5), part + ' '.repeat(1e5)]),
  endlessExif(),
])('a picture with odd notes holds nobody up (%#)', async notes => {
  const start = performance.now()
  await withoutPlace(new Blob([formats.webp(Buffer.from(notes as string), Buffer.from(notes as string))]))
  expect(performance.now() - start).toBeLessThan(4000)
})
