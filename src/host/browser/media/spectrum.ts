import type { Host } from '.'
import { Studio } from '../views/editor/studio'

export const barsPerSecond = 20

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

/** In a worker of its own, whose memory is wanted back at once. */
async function spectrumOf(path: string, file: Blob): Promise<Spectrum> {
  const studio = new Studio()
  try {
    return { path, ...(await studio.run('drawSound', path, file, barsPerSecond)) }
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
