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
  const listening = new AbortController()
  const { signal } = listening
  const spoken = new Promise<Spoken>((resolve, reject) => {
    const hear = ({ data: reply }: MessageEvent<VoiceReply>) => {
      if (reply.id !== id) return
      if ('spoken' in reply) resolve(reply.spoken)
      else reject(reply.error)
    }
    // Without a network it may not arrive; the next text tries again.
    const fail = () => {
      worker = undefined
      reject(new Error('The voice could not be loaded'))
    }
    speaker.addEventListener('message', hear, { signal })
    speaker.addEventListener('error', fail, { signal })
    speaker.postMessage({ id, text, rate, pitch } satisfies VoiceRequest)
  })
  const { samples, sampleRate, words } = await spoken.finally(() => listening.abort())
  return { file: withWaveHeader(samples, sampleRate), words }
}
