import type { Host } from '.'
import { decode } from './sounds'
import { amplitudesOf } from './waveform'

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

interface Clip {
  elementId: string
  audioPath: string
}

export const spectrumMethods = ({ files, emit }: Host) => ({
  checkFftDataAvailable: ({ elementId, audioPath }: Clip) => spectra.get(elementId)?.path === audioPath,
  async startGenFftData({ elementId, audioPath }: Clip) {
    const sound = await decode(await files.read(audioPath))
    const bars = amplitudesOf(sound.getChannelData(0), Math.ceil(sound.duration * barsPerSecond))
    spectra.set(elementId, { path: audioPath, duration: Math.round(sound.duration * 1e6), bars })
    emit('quorbel/audio/event', { fft: elementId })
  },
  stopSampleAudio: () => sampleAudio.pause(),
})
