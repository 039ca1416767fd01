import createEspeak from '@echogarden/espeak-ng-emscripten'

export interface Speech {
  /** A WAV file. */
  bytes: Uint8Array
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
  const speech = waveFile(pieces, speaker.samplerate)
  spoken.set(key, speech)
  return speech
}

/** One channel of 16-bit samples as a WAV file. */
function waveFile(pieces: Int16Array[], sampleRate: number): Speech {
  const samples = pieces.reduce((count, piece) => count + piece.length, 0)
  const header = Buffer.alloc(headerLength)
  header.write('RIFF', 0)
  header.writeUInt32LE(headerLength - 8 + samples * 2, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(sampleRate, 24)
  header.writeUInt32LE(sampleRate * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples * 2, 40)
  const bytes = Buffer.concat([
    header,
    ...pieces.map(piece => Buffer.from(piece.buffer, piece.byteOffset, piece.byteLength)),
  ])
  return { bytes, duration: Math.round((samples / sampleRate) * 1e6) }
}

const headerLength = 44

/** How long a WAV file plays, in microseconds; 0 for anything else. */
export function waveDuration(file: Buffer): number {
  if (file.length < headerLength || file.toString('latin1', 0, 4) !== 'RIFF') return 0
  return Math.round(((file.length - headerLength) / file.readUInt32LE(28)) * 1e6)
}
