import {
  getZhVoices,
  listenToSpeech,
  prepareSpeech,
  speak,
  type SpeechEvent,
  type SpeechSettings,
  stopSpeaking,
  synthesizeToFile,
  zhLocales,
} from '../../channel/speech'
import { eventBus } from '../../eventbus/event_bus'
import { TtsEndEvent, TtsUnderlineProgressEvent } from '../../eventbus/events'
import { getEmojiStrs } from '../../model/emoji'
import { splitAtMentions } from '../../model/mentions'
import { DirectoryInfo } from '../../utils/directory_info'
import { PrefsPlayerSetting } from '../settings/prefs_player_setting'
import { silence, whenSilenced } from './silence'

/** The text being spoken. What the phone reports of an earlier one counts no more. */
let current = { utterance: 0, id: '', skipped: 0 }
let isListening = false

function listen() {
  if (isListening) return
  isListening = true
  whenSilenced(() => current.id && TtsManager.stopAll())
  listenToSpeech((event: SpeechEvent) => {
    const { utterance, id, skipped } = current
    if (event.utterance !== utterance) return
    if ('isInterrupted' in event) return silence()
    eventBus.fire(
      'start' in event
        ? new TtsUnderlineProgressEvent(id, skipped + event.start, skipped + event.end)
        : new TtsEndEvent(id),
    )
  })
}

const settings = (): SpeechSettings => ({
  voice: PrefsPlayerSetting.currentVoice,
  rate: PrefsPlayerSetting.ttsSpeechRate,
  pitch: PrefsPlayerSetting.ttsPitch,
})

/** Texts read aloud by the phone, at once or into a file. */
export const TtsManager = {
  localeNames: new Map([
    ['zh-CN', '中国大陆'],
    ['zh-HK', '中国香港'],
    ['zh-TW', '中国台湾'],
    ['zh', '中国大陆'],
    ['zh-Hant', '中国大陆'],
    ['zh-Hans', '中国大陆'],
  ]),
  zhLocales,
  getZhVoices,

  /** This text will be spoken next; without one, only the voice is loaded. A failure shows when it's spoken. */
  prepare: (text = '好') => void prepareSpeech(formatQuoteContent(text), settings()).catch(() => {}),

  /** Speaks from character `skipIndex` on. Events with this id tell where it is and when it ends. */
  async startTextToSpeech(id: string, text: string, { skipIndex = 0 } = {}) {
    if (!text) return
    listen()
    const utterance = current.utterance + 1
    current = { utterance, id, skipped: skipIndex }
    eventBus.fire(new TtsUnderlineProgressEvent(id, skipIndex, skipIndex + 1))
    await speak(utterance, formatQuoteContent(text).slice(skipIndex), settings())
  },

  /** Gives the path of a WAV file that speaks the text. */
  async startTextToAudio(id: string, text: string): Promise<string> {
    if (!text) return ''
    const path = `${DirectoryInfo.speechPath}/${id}.wav`
    await synthesizeToFile(path, formatQuoteContent(text), settings())
    return path
  },

  /** No end is told of what is stopped. */
  stopAll() {
    current = { utterance: current.utterance + 1, id: '', skipped: 0 }
    void stopSpeaking()
  },

  formatQuoteContent,
  formatContentText,
  getSplitTexts,
}

/** Says what is written in a way that sounds right. The length stays, so that places in the text do, too. */
function formatQuoteContent(text: string): string {
  return text.replaceAll('@', ' ').replace(/(?<=[了和有])2(?=[次段条张])/g, '两')
}

/** The text in pieces; mentions and emoji are pieces of their own. */
function getSplitTexts(atUsers: Map<string, string>, text: string): string[] {
  return splitAtMentions(atUsers, text).flatMap(getEmojiStrs).filter(Boolean)
}

const isMention = (piece = '') => piece.startsWith('@')
const isEmoji = (piece = '') => piece.startsWith('[') && piece.endsWith(']')

/** A text as it is read aloud: neighbouring mentions and emoji are listed together. */
function formatContentText(atUsers: Map<string, string>, text: string): string {
  const pieces = getSplitTexts(atUsers, text)
  let spoken = ''
  for (let index = 0; index < pieces.length; index++) {
    const piece = pieces[index]!
    const isListed = isMention(piece) ? isMention : isEmoji(piece) ? isEmoji : undefined
    if (!isListed) {
      spoken += piece
      continue
    }
    const name = (listed: string) => (isListed === isMention ? listed.slice(1) : listed)
    spoken += (isListed === isMention ? '提到' : '') + name(piece)
    if (index < pieces.length - 1) spoken += '，'
    while (isListed(pieces[index + 1])) spoken += `${name(pieces[++index]!)}，`
    if (isListed === isEmoji) spoken += '表情，'
  }
  return spoken
}
