import { CommonPlugin } from '../../channel/common_plugin'
import { methodChannel, nothing } from '../../channel/method_channel'
import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { AudioPlayEndEvent, AudioPositionChangedEvent, VideoVolumeOffEvent } from '../../eventbus/events'
import { Audio } from '../../model/audio'
import { sourceUrl } from '../files/source_url'
import { mayBeginSound, silence, whenSilenced } from './silence'
import { VideoConfig } from './video_config'

const player = methodChannel('audio player')

/** The player tells how far it is, in microseconds, that it has come to the end, or that the phone has paused it. */
export type PlayerEvent = { position: number } | { isCompleted: true } | { isInterrupted: true }

let isListening = false

function listen() {
  if (isListening) return
  isListening = true
  phone().listen('audio player/event', event => {
    const { currentAudioId } = AudioPlayerManager
    const report = event as PlayerEvent
    // The next voice would be heard from the loudspeaker, or into a call.
    if ('isInterrupted' in report) return silence()
    eventBus.fire(
      'position' in report
        ? new AudioPositionChangedEvent(currentAudioId, report.position)
        : new AudioPlayEndEvent(currentAudioId),
    )
  })
}

/** Counts starts and stops, so that what took long to find doesn't sound after all. */
let turns = 0

async function start(audioId: string, findSource: () => string | Promise<string>, position: number) {
  if (!mayBeginSound()) return AudioPlayerManager.stop()
  listen()
  const turn = ++turns
  AudioPlayerManager.currentAudioId = audioId
  VideoConfig.volumeOffVideo(true)
  try {
    const source = await findSource()
    if (turn === turns) await player('play', nothing, { source, position })
  } catch {
    // A broken file ends at once: its control would show it as playing for ever, and a player would never go on.
    if (turn === turns) eventBus.fire(new AudioPlayEndEvent(audioId))
  }
}

/**
 * The one player of all voices. Whoever shows a voice gives it an id, follows the events that carry this id, and
 * clears `currentAudioId` when its voice has ended.
 */
export const AudioPlayerManager = {
  /** Empty when nothing plays. */
  currentAudioId: '',

  /** Voices and texts can then be heard without a network. */
  prepare: () => phone().prepare('audio player', 'speech', 'screen'),

  play(audioId: string, path: string) {
    void start(audioId, () => path, 0)
  },

  /** The position is in microseconds. Without `isLocal` the path may be anything that names a voice. */
  playWithPosition(audioId: string, path: string, isLocal: boolean, position: number) {
    void start(audioId, () => (isLocal ? path : sourceUrl(path)), position)
  },

  stop() {
    turns++
    AudioPlayerManager.currentAudioId = ''
    void player('stop', nothing)
  },

  /** In microseconds. */
  seekToPosition(position: number) {
    void player('seek', nothing, { position })
  },

  isPlayAudio: (audioId: string) => audioId !== '' && AudioPlayerManager.currentAudioId === audioId,

  /** Makes a record of a sound file on this phone. */
  async generateAudioData(audioId: string, path: string): Promise<Audio> {
    const { duration } = await CommonPlugin.audioInfo(path)
    return Audio.of({ id: audioId, audioPath: path, duration: duration * 1000 })
  },
}

function end() {
  if (AudioPlayerManager.currentAudioId) AudioPlayerManager.stop()
}
whenSilenced(end)
eventBus.on(VideoVolumeOffEvent, ({ volumeOff }) => volumeOff || end())
