import type { Host } from '.'
import type { SpeechSettings, SpeechVoice } from '../../../channel/speech'
import { builtInVoice, synthesize } from './built_in_voice'
import { deviceVoices, localeOf, sameVoice, speakOnDevice } from './device_voice'

/** Tells which characters are being spoken, that it's over, or that the phone has paused it. */
export type Report = (
  event: { start: number; end: number } | { isCompleted: true } | { isInterrupted: true },
) => void

const isChinese = (voice: SpeechSynthesisVoice) => localeOf(voice).startsWith('zh')

let last: { key: string; spoken: ReturnType<typeof synthesize> } | undefined

/** Keeps the last text, which may have been asked for ahead of its turn. */
function synthesizeOnce(text: string, settings: SpeechSettings) {
  const key = JSON.stringify([text, settings.rate, settings.pitch])
  if (last?.key !== key) {
    last = { key, spoken: synthesize(text, settings) }
    last.spoken.catch(() => (last = undefined))
  }
  return last.spoken
}

/** Speaks until the end or until `signal`. Resolves when it has begun. */
async function speakBuiltIn(text: string, settings: SpeechSettings, report: Report, signal: AbortSignal) {
  const { file, words } = await synthesizeOnce(text, settings)
  if (signal.aborted) return
  const audio = new Audio(URL.createObjectURL(file))
  let told = -1
  const clock = setInterval(() => {
    const index = words.findLastIndex(({ time }) => time <= audio.currentTime)
    if (index <= told) return
    told = index
    report({ start: words[index]!.at, end: words[index + 1]?.at ?? text.length })
  }, 50)
  const end = () => {
    clearInterval(clock)
    audio.pause()
    URL.revokeObjectURL(audio.src)
  }
  signal.addEventListener('abort', end)
  audio.onpause = () => audio.ended || report({ isInterrupted: true })
  audio.onended = () => {
    end()
    report({ isCompleted: true })
  }
  await audio.play()
}

export function open({ files, emit }: Host) {
  let current = new AbortController()
  const stop = () => current.abort()
  return {
    async voices(): Promise<SpeechVoice[]> {
      const found = (await deviceVoices()).filter(isChinese)
      return found.length
        ? found.map(voice => ({ name: voice.name, locale: localeOf(voice) }))
        : [builtInVoice]
    },
    async speak({ utterance, text, ...settings }: SpeechSettings & { utterance: number; text: string }) {
      stop()
      const { signal } = (current = new AbortController())
      const report: Report = event => {
        if (!signal.aborted) emit('speech/event', { utterance, ...event })
      }
      const voices = await deviceVoices()
      const voice = voices.find(sameVoice(settings.voice)) ?? voices.find(isChinese)
      if (signal.aborted) return
      await (voice
        ? speakOnDevice(text, voice, settings, report, signal)
        : speakBuiltIn(text, settings, report, signal))
    },
    async prepare({ text, ...settings }: SpeechSettings & { text: string }) {
      if (!(await deviceVoices()).some(isChinese)) await synthesizeOnce(text, settings)
    },
    stop,
    /** The phone's own voices can't be written down. */
    async synthesize({ path, text, ...settings }: SpeechSettings & { path: string; text: string }) {
      const { file } = await synthesize(text, settings)
      await files.write(path, file)
    },
  }
}
