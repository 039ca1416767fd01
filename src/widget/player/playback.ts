// The ways in which one item is played. Each ends by itself or by its signal, and leaves nothing running.
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import {
  AudioPlayEndEvent,
  AudioPositionChangedEvent,
  ChatRemoveEvent,
  TtsEndEvent,
  TtsUnderlineProgressEvent,
  VoiceHeardEvent,
} from '../../eventbus/events'
import { type FetchedFile, fetchFile } from '../../manager/files/source_url'
import { PrefsPlayerSetting } from '../../manager/settings/prefs_player_setting'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { TtsManager } from '../../manager/sound/tts_manager'
import { HttpErrorResponse } from '../../net/network'
import { deadline } from '../../utils/deadline'
import { showVoiceFailure } from '../audio/voice_state'
import { spokenLength, type VoiceItem } from './play_items'

export interface Playback {
  /** Where it starts, from 0 to 1. */
  from: number
  report: (progress: number) => void
  signal: AbortSignal
}

/** In milliseconds. */
const tick = 50
/** What has made no progress for so many milliseconds never will. */
export const patience = 15_000

/**
 * Runs until `finish` is called or the signal comes, whose result is nothing. `begin` gives what has to be ended
 * then, and finishes no sooner than it has returned.
 */
export function until<Result>(
  signal: AbortSignal,
  begin: (finish: (result: Result) => void) => Cancel[],
): Promise<Result | undefined> {
  return new Promise(resolve => {
    if (signal.aborted) return resolve(undefined)
    const finish = (result?: Result) => {
      signal.removeEventListener('abort', abort)
      for (const cancel of cancels.splice(0)) cancel()
      resolve(result)
    }
    const abort = () => finish()
    signal.addEventListener('abort', abort)
    const cancels = begin(finish)
  })
}

export const wait = (milliseconds: number, signal: AbortSignal) =>
  until<void>(signal, finish => [deadline(milliseconds, finish).cancel])

function every(milliseconds: number, act: () => void): Cancel {
  const timer = setInterval(act, milliseconds)
  return () => clearInterval(timer)
}

const givenUp: FetchedFile = {
  code: HttpErrorResponse.downloadError.code,
  msg: HttpErrorResponse.downloadError.msg,
  path: '',
}

/** A listener waits less long than a download does, which goes on for whoever asks next. */
export const awaitFile = (value: string, signal: AbortSignal, onProgress?: (part: number) => void) =>
  until<FetchedFile>(signal, finish => {
    const stall = deadline(patience, () => finish(givenUp))
    let isAwaited = true
    fetchFile(value, part => {
      if (!isAwaited) return
      stall.putOff()
      onProgress?.(part)
    }).then(finish, () => finish(givenUp))
    return [stall.cancel, () => (isAwaited = false)]
  })

/** Lets the rest of so many milliseconds pass. */
export const runTimer = (milliseconds: number, { from, report, signal }: Playback) =>
  until<void>(signal, finish => {
    const start = performance.now()
    return [
      every(tick, () => report(Math.min(1, from + (performance.now() - start) / (milliseconds || 1)))),
      deadline(milliseconds * (1 - from), finish).cancel,
    ]
  })

/** The milliseconds of one character at the user's speed, given those at full speed. */
const paced = (milliseconds: number) => Math.trunc(milliseconds / (PrefsPlayerSetting.ttsSpeechRate || 0.5))

/** How long a text stays when it isn't spoken, in milliseconds. */
export const readingTime = (text: string) => text.length * paced(100)

let starts = 0
/** Events name the start, not the item: the end of an earlier start, or of any other sound, is not this one's. */
const newId = () => `player${++starts}`

/** A voice can't be fetched, which the user is told, or another sound has cut it off. */
export type VoiceEnd = 'played' | 'missing' | 'cut off'

/** `ready` is its file, if that is known to be here. */
export async function playVoice(
  { audio, chat }: VoiceItem,
  ready: FetchedFile | undefined,
  { from, report, signal }: Playback,
): Promise<VoiceEnd> {
  const file = await (ready ?? awaitFile(audio.audioPath, signal))
  if (!file || signal.aborted) return 'missing'
  if (file.code !== 0) {
    if (chat && file.code === HttpErrorResponse.ossFileNotFound.code)
      eventBus.fire(new ChatRemoveEvent(chat.id, chat))
    showVoiceFailure(file)
    return 'missing'
  }
  if (chat) eventBus.fire(new VoiceHeardEvent(chat))
  const id = newId()
  const end = await until<VoiceEnd>(signal, finish => {
    const played = () => finish('played')
    const stall = deadline(patience, played)
    let heard = Math.trunc(audio.duration * from)
    AudioPlayerManager.playWithPosition(id, file.path, true, heard)
    return [
      eventBus.on(AudioPositionChangedEvent, ({ audioId, position }) => {
        if (audioId !== id || position <= heard) return
        heard = position
        stall.putOff()
        report(Math.min(1, position / audio.duration))
      }),
      eventBus.on(AudioPlayEndEvent, ({ audioId }) => audioId === id && played()),
      every(tick, () => AudioPlayerManager.isPlayAudio(id) || finish('cut off')),
      stall.cancel,
      () => AudioPlayerManager.isPlayAudio(id) && AudioPlayerManager.stop(),
    ]
  })
  return end ?? 'cut off'
}

/** A text that the phone won't speak stays for as long as it takes to read. */
export async function speakText(text: string, { from, report, signal }: Playback) {
  const skipIndex = spokenLength(text, from)
  if (skipIndex >= text.length) return
  const id = newId()
  let index = skipIndex
  const isSpoken = await until<boolean>(signal, finish => {
    const stall = deadline(patience, () => finish(false))
    let stopWalking: Cancel = () => {}
    const reach = (place: number) => {
      if (place <= index) return
      index = Math.min(text.length, place)
      stall.putOff()
      report(index / text.length)
    }
    const cancels = [
      // The phone tells of whole words; the underline walks through their characters.
      eventBus.on(TtsUnderlineProgressEvent, ({ id: spokenId, start, end }) => {
        if (spokenId !== id) return
        stopWalking()
        reach(start + 1)
        stopWalking = every(paced(125), () => reach(Math.min(end, index + 1)))
      }),
      eventBus.on(TtsEndEvent, event => event.id === id && finish(true)),
      () => stopWalking(),
      stall.cancel,
      () => TtsManager.stopAll(),
    ]
    TtsManager.startTextToSpeech(id, text, { skipIndex }).catch(() => finish(false))
    return cancels
  })
  if (!isSpoken) await runTimer(readingTime(text), { from: index / text.length, report, signal })
}
