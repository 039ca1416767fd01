/// <reference lib="webworker" />
import createEspeak from '@echogarden/espeak-ng-emscripten'

export interface VoiceRequest {
  id: number
  text: string
  /** 0.5 is the usual speed and 1 the usual height. */
  rate: number
  pitch: number
}
export interface Spoken {
  samples: Blob
  sampleRate: number
  /** Where each word begins, in code units and in seconds. */
  words: { at: number; time: number }[]
}
export type VoiceReply = { id: number } & ({ spoken: Spoken } | { error: unknown })

const usualWordsPerMinute = 175

async function load() {
  const response = await fetch('/mandarin.voice')
  if (!response.ok || !response.body) throw new Error(`The voice could not be loaded (${response.status})`)
  const data = await new Response(response.body.pipeThrough(new DecompressionStream('gzip'))).arrayBuffer()
  const { eSpeakNGWorker: Espeak } = await createEspeak({ getPreloadedPackage: () => data })
  const espeak = new Espeak()
  espeak.set_voice('cmn')
  return espeak
}

let espeak: ReturnType<typeof load> | undefined

async function say({ text, rate, pitch }: VoiceRequest): Promise<Spoken> {
  espeak ??= load()
  espeak.catch(() => (espeak = undefined))
  const speaker = await espeak
  speaker.set_rate(Math.round(usualWordsPerMinute * rate * 2))
  speaker.set_pitch(Math.min(99, Math.round(pitch * 50)))
  const chunks: Int16Array<ArrayBuffer>[] = []
  const words: Spoken['words'] = []
  // The engine counts whole characters, the app code units.
  const starts = [...text.matchAll(/./gsu)].map(({ index }) => index)
  speaker.synthesize(text, (samples, marks) => {
    if (samples) chunks.push(samples)
    for (const { type, text_position, audio_position } of marks)
      if (type === 'word')
        words.push({ at: starts[text_position - 1] ?? text.length, time: audio_position / 1000 })
  })
  return { samples: new Blob(chunks), sampleRate: speaker.samplerate, words }
}

addEventListener('message', ({ data: request }: MessageEvent<VoiceRequest>) => {
  say(request).then(
    spoken => postMessage({ id: request.id, spoken } satisfies VoiceReply),
    (error: unknown) => postMessage({ id: request.id, error } satisfies VoiceReply),
  )
})
