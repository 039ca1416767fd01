import { extensionOf } from '../../../utils/file_type'

/** How speech is recorded: one channel of 16-bit samples, least significant byte first. */
export const sampleRate = 16_000
const bytesPerSecond = sampleRate * 2

/** In bytes: the beginning of a file, by which a text is told from samples. */
const looked = 4096

/** Samples are full of bytes that no text holds. */
async function isText(file: Blob) {
  const bytes = new Uint8Array(await file.slice(0, looked).arrayBuffer())
  return bytes.length > 0 && !bytes.includes(0) && !bytes.includes(0xff)
}

/** A voice as players understand it: what the recorder wrote gets a header. A web page in its place is no sound. */
export async function playable(file: Blob): Promise<Blob> {
  if (await extensionOf(file)) return file
  if (await isText(file)) throw new Error('No sound')
  return withWaveHeader(file)
}

export function withWaveHeader(samples: Blob, rate = sampleRate): Blob {
  const header = new DataView(new ArrayBuffer(44))
  const write = (offset: number, text: string) =>
    new TextEncoder().encodeInto(text, new Uint8Array(header.buffer, offset))
  write(0, 'RIFF')
  header.setUint32(4, 36 + samples.size, true)
  write(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, rate, true)
  header.setUint32(28, rate * 2, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  write(36, 'data')
  header.setUint32(40, samples.size, true)
  return new Blob([header, samples], { type: 'audio/wav' })
}

/** All samples of a sound file, of its first channel. */
export async function decode(file: Blob): Promise<AudioBuffer> {
  const context = new OfflineAudioContext(1, 1, sampleRate)
  return context.decodeAudioData(await file.arrayBuffer())
}

/** In microseconds. */
export async function durationOf(file: Blob): Promise<number> {
  const sound = await playable(file)
  if (sound !== file) return Math.round((file.size / bytesPerSecond) * 1e6)
  const seconds = await durationInHeader(sound)
  return Math.round((Number.isFinite(seconds) ? seconds : (await decode(file)).duration) * 1e6)
}

/** In seconds; infinite for recordings whose length was not known when they began. */
async function durationInHeader(file: Blob): Promise<number> {
  const audio = new Audio()
  const url = URL.createObjectURL(file)
  try {
    return await new Promise((resolve, reject) => {
      audio.onloadedmetadata = () => resolve(audio.duration)
      audio.onerror = () => reject(new Error(`No sound: ${audio.error?.message}`))
      audio.preload = 'metadata'
      audio.src = url
    })
  } finally {
    audio.removeAttribute('src')
    URL.revokeObjectURL(url)
  }
}
