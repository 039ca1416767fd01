import { expect, test } from 'vitest'
import { waveDuration, withWaveHeader } from './speech'

test('a recording that begins quietly is one all the same, and an MP3 stays an MP3', () => {
  const quiet = Buffer.alloc(32_000, 0xff)
  expect(waveDuration(withWaveHeader(quiet))).toBe(1_000_000)
  const song = Buffer.from('fffb9064', 'hex')
  expect(withWaveHeader(song)).toBe(song)
})
