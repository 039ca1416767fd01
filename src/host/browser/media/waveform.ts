import type { Host } from '.'
import { decode, playable } from './sounds'

/** The loudest sample of each of `count` equal parts, from 0 to 1. */
function amplitudesOf(samples: Float32Array | Int16Array, count: number): number[] {
  return Array.from({ length: count }, (_, index) => {
    const end = Math.floor(((index + 1) * samples.length) / count)
    let loudest = 0
    for (let at = Math.floor((index * samples.length) / count); at < end; at++)
      loudest = Math.max(loudest, Math.abs(samples[at]!))
    return loudest
  })
}

/** The same of bare samples. They are read one part after another, since they may last for hours. */
async function amplitudesOfSpeech(file: Blob, count: number): Promise<number[]> {
  const total = Math.floor(file.size / 2)
  const parts: number[] = []
  for (let index = 0; index < count; index++) {
    const [start, end] = [index, index + 1].map(at => 2 * Math.floor((at * total) / count))
    const samples = new Int16Array(await file.slice(start, end).arrayBuffer())
    parts.push(...amplitudesOf(samples, 1).map(loudest => loudest / 32_768))
  }
  return parts
}

export const open = ({ files }: Host) => ({
  /** What a voice looks like. */
  async extract({ path, count }: { path: string; count: number }) {
    const file = await files.read(path)
    const isSpeech = (await playable(file)) !== file
    return isSpeech
      ? amplitudesOfSpeech(file, count)
      : amplitudesOf((await decode(file)).getChannelData(0), count)
  },
})
