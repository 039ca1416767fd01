import type { Cancel } from '../eventbus/event_bus'
import { listOf, text } from '../model/json'
import { methodChannel, nothing, shape } from './method_channel'
import { phone } from './phone'

/** A voice of the phone that reads texts aloud. */
export interface SpeechVoice {
  name: string
  locale: string
}

export interface SpeechSettings {
  /** Without one the phone's own choice speaks. */
  voice?: SpeechVoice
  /** 0.5 is the usual speed. */
  rate: number
  /** 1 is the usual height. */
  pitch: number
}

/** These characters are being spoken, the text has come to its end, or the phone has paused it. */
export type SpeechEvent = { utterance: number } & (
  | { start: number; end: number }
  | { isCompleted: true }
  | { isInterrupted: true }
)

const call = methodChannel('speech')

const voice = shape<SpeechVoice>({ name: text(), locale: text() })

/** Speaks a text, after ending any other. Its events carry `utterance`. */
export const speak = (utterance: number, spoken: string, settings: SpeechSettings) =>
  call('speak', nothing, { utterance, text: spoken, ...settings })

/** Does beforehand whatever speaking this text would have to wait for. */
export const prepareSpeech = (spoken: string, settings: SpeechSettings) =>
  call('prepare', nothing, { text: spoken, ...settings })

export const stopSpeaking = () => call('stop', nothing)

/** Writes a text as a WAV file, which is there only when it is complete. */
export const synthesizeToFile = (path: string, spoken: string, settings: SpeechSettings) =>
  call('synthesize', nothing, { path, text: spoken, ...settings })

export const listenToSpeech = (hear: (event: SpeechEvent) => void): Cancel =>
  phone().listen('speech/event', event => hear(event as SpeechEvent))

/** In the order in which they are offered. */
export const zhLocales = ['zh-CN', 'zh-HK', 'zh-TW', 'zh', 'zh-Hant', 'zh-Hans']

/** The phone's Chinese voices that speak without a network, by locale. */
export async function getZhVoices(): Promise<SpeechVoice[]> {
  const voices = (await call('voices', listOf(voice))).filter(({ name }) => !name.includes('network'))
  return zhLocales.flatMap(locale => voices.filter(found => found.locale === locale))
}
