import { pause } from '../../../utils/pause'
import worklet from './recorder_worklet.ts?worker&url'
import { sampleRate } from './sounds'

export interface Level {
  /** 0 for silence, about 75 for speech, at most 150. */
  volume: number
  /** Microseconds since the recording began. */
  recordTime: number
}

/** In milliseconds. The sound thread stands still while another app, such as a call, has the phone's sound. */
const longestAwakening = 5000
const longestFarewell = 500

/** Each recording loads the worklet anew. Fetched ahead, it is there when the network has gone by the first one. */
export const fetchWorklet = () => fetch(worklet).then(file => file.blob())

/** The microphone, from now until `stop`. */
export async function startRecorder(report: (level: Level) => void = () => {}) {
  // With the shortest delay, a busy phone would leave gaps in the recording.
  const context = new AudioContext({ sampleRate, latencyHint: 'playback' })
  const microphone = navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  })
  const end = async () => {
    const stream = await microphone.catch(() => undefined)
    for (const track of stream?.getTracks() ?? []) track.stop()
    await context.close()
  }
  let stream: MediaStream
  try {
    // The microphone takes up to a second to open, with some earphones three.
    ;[stream] = await Promise.all([microphone, context.audioWorklet.addModule(worklet)])
    // A context that began without a tap of the user sleeps.
    await Promise.race([context.resume(), pause(longestAwakening)])
    if (context.state !== 'running') throw new Error('Another app has the phone’s sound')
  } catch (error) {
    await end()
    throw error
  }
  const recorder = new AudioWorkletNode(context, 'recorder', { numberOfOutputs: 0 })
  const chunks: Int16Array<ArrayBuffer>[] = []
  let length = 0
  let finish = () => {}
  const finished = new Promise<void>(resolve => (finish = resolve))
  recorder.port.onmessage = ({ data: chunk }: MessageEvent<Int16Array<ArrayBuffer> | null>) => {
    if (!chunk) return finish()
    chunks.push(chunk)
    length += chunk.length
    report({ volume: volumeOf(chunk), recordTime: Math.round((length / sampleRate) * 1e6) })
  }
  context.createMediaStreamSource(stream).connect(recorder)

  return {
    /** Closes the microphone and gives the samples. */
    async stop(): Promise<Blob> {
      recorder.port.postMessage('stop')
      await Promise.race([finished, pause(longestFarewell)])
      // The browser keeps what an open port still reaches: the whole recording.
      recorder.port.onmessage = null
      await end()
      return new Blob(chunks)
    },
  }
}

export type Recorder = Awaited<ReturnType<typeof startRecorder>>

const loudest = 150
/** In decibels below the loudest possible sound. */
const silence = 60

function volumeOf(samples: Int16Array): number {
  const power = samples.reduce((sum, sample) => sum + (sample / 0x8000) ** 2, 0) / (samples.length || 1)
  const decibels = 10 * Math.log10(power || Number.MIN_VALUE)
  return loudest * Math.max(0, 1 + decibels / silence)
}
