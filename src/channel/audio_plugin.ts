import { flag, integer, listOf, map, text } from '../model/json'
import { DirectoryInfo } from '../utils/directory_info'
import { methodChannel, nothing, shape } from './method_channel'
import { phone } from './phone'

const call = methodChannel('quorbel/audio')
const ffmpeg = methodChannel('ffmpeg')

export const AudioPlugin = {
  /** Records the editor's voice-over: bare samples at `path`, and an MP3 beside them. */
  startRecording: (elementId: string, path: string) => call('startRecording', nothing, { elementId, path }),
  /** Answers when both files are complete. */
  stopRecording: () => call('stopRecording', nothing),

  /** For a button that may be pressed soon. */
  prepareRecording: () => phone().prepare('permissions', 'quorbel/audio'),

  /** Records a voice message. Its level and time arrive as events. */
  startChatRecording: (path: string) => call('startChatRecording', nothing, { path }),
  /** Answers when the file is complete; a recording that isn't to be sent leaves none. */
  stopChatRecording: (isSend: boolean, path: string) => call('stopChatRecording', nothing, { path, isSend }),

  checkFftDataAvailable: (elementId: string, audioPath: string) =>
    call('checkFftDataAvailable', flag(), { elementId, audioPath }),
  /** The end is told by an event. */
  startGenFftData: (elementId: string, audioPath: string) =>
    call('startGenFftData', nothing, { elementId, audioPath }),
  /** Ends the preview of a music clip. */
  stopSampleAudio: () => call('stopSampleAudio', nothing),

  /** Gives a copy to the user, and answers where he will find it. */
  saveAudio: (audioPath: string) => call('saveAudio', text(), { audioPath }),

  /** The duration is in microseconds, unlike that of `CommonPlugin.audioInfo`. */
  audioInfo: (path: string) => call('audioInfo', shape({ duration: integer() }), { path }),
  /** The user's own sound files. */
  localAudios: () => call('localAudios', listOf(map())),

  /** Gets the converter ready, which is large and has to be fetched the first time. */
  prepareConversions: () => ffmpeg('load', nothing),

  /** Converts any sound to what the server recognises speech in. */
  audioToChatPcm: (source: string, pcm: string): Promise<boolean> =>
    convert`-y -i ${source} -acodec pcm_s16le -f s16le -ac 1 -ar 16000 ${pcm}`,

  /** Gives the MP3's duration in microseconds and its size in bytes, or nothing when that failed. */
  async pcmToMp3AndGetInfo(mp3: string, pcm: string): Promise<{ duration?: number; size?: number }> {
    if (!(await convert`-y -f s16le -ar 16000 -ac 1 -i ${pcm} ${mp3}`)) return {}
    const { duration, size } = await ffmpeg('probe', map(), { path: mp3 })
    return duration && size ? { duration: Math.trunc(Number(duration) * 1e6), size: Number(size) } : {}
  },

  /** Times are in microseconds. Gives the length of the cut, or 0 when it failed. */
  async cutMp3WithEndAndGetInfo(target: string, source: string, end: number, start: number): Promise<number> {
    const isCut = await convert`-y -i ${source} -ss ${seconds(start)} -to ${seconds(end)} ${target}`
    return isCut ? Math.trunc(end - start) : 0
  },

  /** Gives the path of the cut samples, which the next cut overwrites, or nothing when it failed. */
  async cutAudioToChatPcm(source: string, pcm: string, end: number, start: number): Promise<string> {
    if (!(await AudioPlugin.audioToChatPcm(source, pcm))) return ''
    const cut = `${DirectoryInfo.speakerTrainPath}/audio-cut-pcm`
    const isCut = await convert`-y -acodec pcm_s16le -f s16le -ar 16000 -i ${pcm}
      -ss ${seconds(start)} -to ${seconds(end)} -f s16le -ar 16000 -ac 1 ${cut}`
    return isCut ? cut : ''
  },
}

/** Runs FFmpeg with the words of the template. What is put in stays one argument, whatever a file is called. */
async function convert(words: TemplateStringsArray, ...values: string[]): Promise<boolean> {
  const args = words.flatMap((text, index) => [
    ...text.split(/\s+/).filter(Boolean),
    ...values.slice(index, index + 1),
  ])
  return (await ffmpeg('run', integer(), { arguments: args })) === 0
}

/** 2.5 s is "2.5" and 3 s is "3.0". */
function seconds(microseconds: number): string {
  const value = microseconds / 1e6
  return Number.isInteger(value) ? value.toFixed(1) : String(value)
}
