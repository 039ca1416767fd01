import { AudioSample, AudioSampleSource, BufferTarget, Output, WavOutputFormat } from 'mediabunny'
import { expect, test } from 'vitest'
import { openSound, readSound } from './sources'

const sampleRate = 8000

/** Half a second in which each channel has one value throughout. */
async function sound(...channels: number[]) {
  const output = new Output({ format: new WavOutputFormat(), target: new BufferTarget() })
  const samples = new AudioSampleSource({ codec: 'pcm-f32' })
  output.addAudioTrack(samples)
  await output.start()
  const data = Float32Array.from(
    { length: (sampleRate / 2) * channels.length },
    (_, at) => channels[at % channels.length]!,
  )
  const format = { format: 'f32', numberOfChannels: channels.length, sampleRate, timestamp: 0 } as const
  await samples.add(new AudioSample({ data, ...format }))
  await output.finalize()
  return new Blob([output.target.buffer!])
}

test.each([
  ['one channel', [0.5], [0.5]],
  ['two', [0.5, 0.25], [0.5, 0.25]],
  ['surround sound, with speech in its middle', [0.1, 0.2, 0.5, 0, 0, 0], [0.45, 0.55]],
])('of %s everything is heard', async (_, channels, heard) => {
  await openSound('/sound', await sound(...channels))
  const read = await readSound('/sound', 100_000, 300_000)
  expect(read!.channels.map(samples => Math.round(samples[800]! * 20) / 20)).toEqual(heard)
})
