import type { SpeechSettings } from '../../../channel/speech'
import { withWaveHeader } from './sounds'
import type { Spoken, VoiceReply, VoiceRequest } from './voice_worker'

/** For phones that bring no Chinese voice of their own. */
export const builtInVoice = { name: 'zelmar', locale: 'zh-CN' }

let worker: Worker | undefined
let requests = 0

/** A text as a WAV file, with the places of its words. */
export async function synthesize(text: string, { rate, pitch }: SpeechSettings) {
  worker ??= new Worker(new URL('./voice_worker.ts', import.meta.url), { type: 'module' })
  const speaker = worker
  const id = requests++
  const { samples, sampleRate, words } = await new Promise<Spoken>((resolve, reject) => {
    speaker.addEventListener('message', function hear({ data: reply }: MessageEvent<VoiceReply>) {
      if (reply.id !== id) return
      speaker.removeEventListener('message', hear)
      if ('spoken' in reply) resolve(reply.spoken)
      else reject(reply.error)
    })
    speaker.postMessage({ id, text, rate, pitch } satisfies VoiceRequest)
  })
  return { file: withWaveHeader(samples, sampleRate), words }
}
