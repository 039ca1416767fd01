import { expect, test } from 'vitest'
import { MemoryPhone } from '../../memory/memory_phone'
import { open } from './waveform'

test.each([
  [
    'each part by its loudest sample',
    [0, 8192, -16_384, 0, 100, 0, 0, -32_768],
    4,
    [0.25, 0.5, 100 / 32_768, 1],
  ],
  ['parts of unequal lengths', [16_384, 0, 0, 0, 8192], 2, [0.5, 0.25]],
  ['more parts than samples', [16_384], 2, [0, 0.5]],
  ['nothing', [], 2, [0, 0]],
])('a recording is drawn: %s', async (_, samples, count, loudness) => {
  const host = { files: new MemoryPhone().files, emit() {} }
  await host.files.write('/speech', new Uint8Array(Int16Array.from(samples).buffer))
  expect(await open(host).extract({ path: '/speech', count })).toEqual(loudness)
})
