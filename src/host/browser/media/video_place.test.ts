import { expect, test } from 'vitest'
import { videoWithoutPlace } from './video_place'

type Content = string | Buffer
const join = (...parts: Content[]) => Buffer.concat(parts.map(part => Buffer.from(part as string, 'latin1')))
function head(length: number, name: string) {
  const bytes = Buffer.from(`\0\0\0\0${name}`, 'latin1')
  bytes.writeUInt32BE(length)
  return bytes
}
function part(name: string, ...contents: Content[]) {
  const content = join(...contents)
  return join(head(content.length + 8, name), content)
}
/** For one of more than four gigabytes. */
function longPart(name: string, content: Buffer) {
  const length = Buffer.alloc(8)
  length.writeBigUInt64BE(BigInt(content.length + 16))
  return join('\0\0\0\x01', name, length, content)
}
const film = (...notes: Buffer[]) =>
  join(
    part('ftyp', 'isom'),
    longPart('mdat', join('+39.9075+116.3972/')),
    part('moov', part('mvhd', '1'), part('trak', part('tkhd', '2')), ...notes),
    part('free'),
  )
const withoutPlace = async (video: Buffer) =>
  Buffer.from(await (await videoWithoutPlace(new Blob([Buffer.from(video)]))).arrayBuffer())

const place = '+39.9075+116.3972+044.000/'

test.each([
  [
    'most phones',
    part('udta', part('\xa9xyz', '\0\x1a\x15\xc7', place), part('name', 'a')),
    part('udta', part('free', Buffer.alloc(4 + place.length)), part('name', 'a')),
  ],
  [
    'some phones, for a track',
    part('trak', part('udta', part('loci', 'Peking'), '\0\0\0\0')),
    part('trak', part('udta', part('free', '\0\0\0\0\0\0'), '\0\0\0\0')),
  ],
  [
    'phones that note it among other texts',
    part('meta', 'made 2025-01-05T10:00:00+0800 ', place, ' by A'),
    part('meta', 'made 2025-01-05T10:00:00+0800 ', ' '.repeat(25), '/ by A'),
  ],
])('a video loses its place, as noted by %s, and nothing else', async (_, notes, blanked) => {
  expect((await withoutPlace(film(notes))).equals(film(blanked))).toBe(true)
})

test('what is no video, or only a part of one, is sent as it is', async () => {
  const whole = film(part('udta', part('name', 'a')))
  // So many parts within each other that nobody can follow.
  const depth = 100_000
  const deep = join(...Array.from({ length: depth }, (_, at) => head((depth - at) * 8, 'udta')))
  for (const file of [
    join('GIF89a'),
    whole.subarray(0, 50),
    whole.subarray(0, -20),
    film(deep),
    Buffer.alloc(0),
  ])
    expect((await withoutPlace(file)).equals(file)).toBe(true)
})
