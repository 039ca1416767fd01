import type { Host } from '.'
import { decode, playable } from './sounds'

/** The loudest sample of each of `count` equal parts, from 0 to 1. */
export function amplitudesOf(samples: Float32Array, count: number): number[] {
  return Array.from({ length: count }, (_, index) => {
    const end = Math.floor(((index + 1) * samples.length) / count)
    let loudest = 0
    for (let at = Math.floor((index * samples.length) / count); at < end; at++)
      loudest = Math.max(loudest, Math.abs(samples[at]!))
    return loudest
  })
}

export const open = ({ files }: Host) => ({
  /** What a voice looks like. */
  extract: async ({ path, count }: { path: string; count: number }) =>
    amplitudesOf((await decode(await playable(await files.read(path)))).getChannelData(0), count),
})
