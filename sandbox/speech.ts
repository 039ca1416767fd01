import createEspeak from '@echogarden/espeak-ng-emscripten'

export interface Speech {
  /** A WAV file. */
  bytes: Buffer
  /** In microseconds, as voices everywhere. */
  duration: number
}

type Espeak = InstanceType<Awaited<ReturnType<typeof createEspeak>>['eSpeakNGWorker']>

let espeak: Promise<Espeak> | undefined
const spoken = new Map<string, Speech>()

/** Speaks a text (0.1 s for a sentence). `pitch`, from 0 to 99, tells speakers apart. */
export async function speak(text: string, pitch = 50): Promise<Speech> {
  const key = `${pitch}${text}`
  const known = spoken.get(key)
  if (known) return known
  const speaker = await (espeak ??= createEspeak().then(module => new module.eSpeakNGWorker()))
  speaker.set_voice(/\p{Script=Han}/u.test(text) ? 'cmn' : 'en')
  speaker.set_pitch(pitch)
  const pieces: Int16Array[] = []
  speaker.synthesize(text, samples => {
    if (samples) pieces.push(samples.slice())
  })
  const samples = Buffer.concat(
    pieces.map(piece => Buffer.from(piece.buffer, piece.byteOffset, piece.byteLength)),
  )
  const bytes = waveFile(samples, speaker.samplerate)
  const speech = { bytes, duration: waveDuration(bytes) }
  spoken.set(key, speech)
  return speech
}

const headerLength = 44

/** 16-bit samples of one channel as a WAV file. */
export function waveFile(samples: Buffer, sampleRate: number): Buffer {
  const header = Buffer.alloc(headerLength)
  header.write('RIFF', 0)
  header.writeUInt32LE(headerLength - 8 + samples.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(sampleRate, 24)
  header.writeUInt32LE(sampleRate * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

const isWaveFile = (file: Buffer) => file.toString('latin1', 0, 4) === 'RIFF' && file.length >= headerLength

/** How long a WAV file plays, in microseconds; 0 for anything else. */
export const waveDuration = (file: Buffer): number =>
  isWaveFile(file) ? Math.round(((file.length - headerLength) / file.readUInt32LE(28)) * 1e6) : 0

const recordingSampleRate = 16_000
/**
 * What files of compressed sound begin with: Ogg, WebM, MP3 and, after a length, MP4. Of the beginnings that MP3 may
 * have, those that are used: quiet recordings are full of 0xffff.
 */
const compressed = /^(OggS|.E\xdf\xa3|ID3|\xff[\xe2\xe3\xf2\xf3\xfa\xfb]|[^]{4}ftyp)/

/** Phones upload bare samples at 16 kHz. What is a file already comes back as it is. */
export const withWaveHeader = (recording: Buffer): Buffer =>
  isWaveFile(recording) || compressed.test(recording.toString('latin1', 0, 8))
    ? recording
    : waveFile(recording, recordingSampleRate)
