import type { Host } from '.'
import { second } from '../views/editor/edit'
import { Studio } from '../views/editor/studio'
import { amplitudesOf } from './waveform'

export const barsPerSecond = 20
/** In microseconds: a whole song would take 200 MB while it is decoded. */
const stretch = 10 * second

interface Spectrum {
  path: string
  /** In microseconds. */
  duration: number
  /** The loudness of each twentieth of a second, from 0 to 1. */
  bars: number[]
}

/** The music clips whose strip can be drawn, by element id. */
export const spectra = new Map<string, Spectrum>()

/** Plays the clip whose strip is open: one at a time. */
export const sampleAudio = new Audio()
// Nobody listens to samples from another app.
document.addEventListener('visibilitychange', () => sampleAudio.pause())

async function spectrumOf(path: string, file: Blob): Promise<Spectrum> {
  const studio = new Studio()
  try {
    const duration = await studio.run('openSound', path, file)
    const bars: number[] = []
    for (let from = 0; from < duration; from += stretch) {
      const to = Math.min(from + stretch, duration)
      const sound = await studio.run('readSound', path, from, to)
      const count = Math.ceil(((to - from) / second) * barsPerSecond)
      bars.push(...amplitudesOf(sound?.channels[0] ?? new Float32Array(), count))
    }
    return { path, duration, bars }
  } finally {
    studio.close()
  }
}

interface Clip {
  elementId: string
  audioPath: string
}

export const spectrumMethods = ({ files, emit }: Host) => ({
  checkFftDataAvailable: ({ elementId, audioPath }: Clip) => spectra.get(elementId)?.path === audioPath,
  async startGenFftData({ elementId, audioPath }: Clip) {
    spectra.set(elementId, await spectrumOf(audioPath, await files.read(audioPath)))
    emit('quorbel/audio/event', { fft: elementId })
  },
  stopSampleAudio: () => sampleAudio.pause(),
})
