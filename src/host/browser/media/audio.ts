import type { Host } from '.'
import { open as openFfmpeg } from './ffmpeg'
import { giveToUser } from './give_to_user'
import { localAudios } from './local_audios'
import { fetchWorklet, type Level, type Recorder, startRecorder } from './recorder'
import { durationOf, playable } from './sounds'
import { spectrumMethods } from './spectrum'

/** One recording at a time; who starts the next one ends it. */
class Recording {
  #recorder: Promise<Recorder> | undefined

  async start(report?: (level: Level) => void) {
    const recorder = this.stop().then(() => startRecorder(report))
    this.#recorder = recorder
    await recorder
  }

  /** The samples. Waits for a microphone that is just being opened. */
  async stop(): Promise<Blob | undefined> {
    const recorder = this.#recorder
    this.#recorder = undefined
    return (await recorder?.catch(() => undefined))?.stop()
  }
}

export function open(host: Host) {
  const { files, emit } = host
  const recording = new Recording()
  fetchWorklet().catch(() => {})
  let voiceOverPath = ''

  return {
    startChatRecording: () => recording.start(level => emit('quorbel/audio/event', level)),
    async stopChatRecording({ path, isSend }: { path: string; isSend: boolean }) {
      const samples = await recording.stop()
      if (!isSend) return
      // The file may hold an earlier recording.
      if (!samples) throw new Error('Nothing was recorded')
      await files.write(path, samples)
    },

    async startRecording({ path }: { path: string }) {
      voiceOverPath = path
      await recording.start()
    },
    async stopRecording() {
      // The next recording may begin while this one is converted.
      const path = voiceOverPath
      const samples = await recording.stop()
      // Without samples the MP3 couldn't be decoded.
      if (!samples?.size) throw new Error('Nothing was recorded')
      await files.write(path, samples)
      const bare = ['-f', 's16le', '-ar', '16000', '-ac', '1']
      const target = `${path}.mp3`
      const code = await openFfmpeg(host).run({ arguments: ['-y', ...bare, '-i', path, target] })
      if (code !== 0) throw new Error(`The recording could not be converted (${code})`)
    },

    ...spectrumMethods(host),

    saveAudio: async ({ audioPath }: { audioPath: string }) =>
      giveToUser(await playable(await files.read(audioPath))),
    audioInfo: async ({ path }: { path: string }) => ({ duration: await durationOf(await files.read(path)) }),
    localAudios: () => localAudios(files),
  }
}
