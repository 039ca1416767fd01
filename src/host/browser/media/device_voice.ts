import type { SpeechSettings, SpeechVoice } from '../../../channel/speech'
import type { Report } from './speech'

/** In milliseconds: voices are loaded when somebody first asks for them. */
const longestWait = 1000
let waited: Promise<unknown> | undefined

export async function deviceVoices(): Promise<SpeechSynthesisVoice[]> {
  if (!speechSynthesis.getVoices().length)
    await (waited ??= new Promise(resolve => {
      speechSynthesis.addEventListener('voiceschanged', resolve, { once: true })
      setTimeout(resolve, longestWait)
    }))
  return speechSynthesis.getVoices()
}

/** As "zh-CN". Android writes "zh_CN_#Hans"; without a country the script tells voices apart. */
export function localeOf({ lang }: SpeechSynthesisVoice): string {
  const [language = '', ...parts] = lang.split(/[-_#]+/)
  const place = parts.find(part => /^[A-Z]{2}$/.test(part)) ?? parts[0]
  return place ? `${language}-${place}` : language
}

export const sameVoice = (wanted: SpeechVoice | undefined) => (voice: SpeechSynthesisVoice) =>
  voice.name === wanted?.name && localeOf(voice) === wanted.locale

/** At the usual speed. */
const charactersPerSecond = 4.5
/** In milliseconds, between two guesses. */
const guessPause = 200

/** Speaks until the end or until `signal`. Resolves when the first sound is heard. */
export function speakOnDevice(
  text: string,
  voice: SpeechSynthesisVoice,
  { rate, pitch }: SpeechSettings,
  report: Report,
  signal: AbortSignal,
): Promise<void> {
  // Sentence by sentence: many phones don't say where they are, and their guess starts anew with each.
  const sentences = [...text.matchAll(/[^。！？；!?;\n]*[。！？；!?;\n]*/g)].filter(([sentence]) =>
    sentence.trim(),
  )
  let guesses: ReturnType<typeof setInterval> | undefined
  let hasBegun = false
  signal.addEventListener('abort', () => {
    clearInterval(guesses)
    speechSynthesis.cancel()
  })

  return new Promise((resolve, reject) => {
    const next = (index: number) => {
      clearInterval(guesses)
      if (signal.aborted) return resolve()
      const sentence = sentences[index]
      if (!sentence) {
        report({ isCompleted: true })
        return resolve()
      }
      const [spoken] = sentence
      const at = (character: number, length = 1) =>
        report({ start: sentence.index + character, end: sentence.index + character + length })
      const utterance = Object.assign(new SpeechSynthesisUtterance(spoken), {
        voice,
        // Android takes another voice unless it is written as there.
        lang: voice.lang,
        rate: rate * 2,
        pitch,
      })
      utterance.onstart = () => {
        hasBegun = true
        resolve()
        const start = performance.now()
        const pace = (charactersPerSecond * rate * 2) / 1000
        guesses = setInterval(
          () => at(Math.min(spoken.length - 1, Math.floor((performance.now() - start) * pace))),
          guessPause,
        )
      }
      utterance.onboundary = ({ charIndex, charLength }) => {
        clearInterval(guesses)
        at(charIndex, charLength || 1)
      }
      utterance.onend = () => next(index + 1)
      utterance.onerror = ({ error }) => {
        clearInterval(guesses)
        if (signal.aborted) resolve()
        // Whoever waits for the end would wait for ever.
        else if (hasBegun) next(index + 1)
        else reject(new Error(`The phone doesn't speak: ${error}`))
      }
      speechSynthesis.speak(utterance)
    }
    next(0)
  })
}
