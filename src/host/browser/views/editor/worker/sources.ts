import {
  ADTS,
  AudioSampleSink,
  BlobSource,
  FLAC,
  Input,
  MATROSKA,
  MP3,
  MP4,
  OGG,
  QTFF,
  WAVE,
  WEBM,
} from 'mediabunny'
import { second } from '../edit'

const formats = [MP4, QTFF, WEBM, MATROSKA, MP3, WAVE, OGG, ADTS, FLAC]
/** Enough to tell the pace of a video. */
const countedFrames = 60
/** In seconds. A compressed sound comes out right only some packets after the decoder's first. */
const runUp = 0.2
/** In seconds. Some files round their times; a piece of sound that close to the last one follows it directly. */
const largestRounding = 0.02

/** Surround sound has speech in its middle: what isn't left or right is heard on both sides, as loud as it was. */
const furtherShare = Math.SQRT1_2

const microseconds = (seconds: number) => Math.round(seconds * second)

/** The files of an edit, by their paths. */
const inputs = new Map<string, Input>()

function open(path: string, file: Blob): Input {
  const input = new Input({ source: new BlobSource(file), formats })
  inputs.set(path, input)
  return input
}

/** In lines. A smaller video that doesn't tell its colours has those of television; `<video>` takes it so, too. */
const highDefinition = 720
const televisionColors: VideoColorSpaceInit = {
  primaries: 'smpte170m',
  transfer: 'smpte170m',
  matrix: 'smpte170m',
  fullRange: false,
}

export async function videoTrackOf(path: string) {
  const track = await inputs.get(path)?.getPrimaryVideoTrack()
  const config = await track?.getDecoderConfig()
  if (!track || !config || !(await track.canDecode()))
    throw new Error(`${path} holds no video that can be decoded`)
  // Left open, it would be taken for high definition.
  if (!config.colorSpace?.matrix && (await track.getCodedHeight()) < highDefinition)
    track.getDecoderConfig = async () => ({ ...config, colorSpace: televisionColors })
  return track
}

async function soundTrackOf(path: string) {
  const track = await inputs.get(path)?.getPrimaryAudioTrack()
  return track && (await track.canDecode()) ? track : undefined
}

export async function openVideo(path: string, file: Blob) {
  open(path, file)
  const track = await videoTrackOf(path)
  // A recording's first frame may lie after 0.
  const from = microseconds(Math.max(0, await track.getFirstTimestamp()))
  const to = microseconds(await track.computeDuration())
  if (to <= from) throw new Error(`${path} has no frames`)
  return {
    path,
    from,
    to,
    width: await track.getDisplayWidth(),
    height: await track.getDisplayHeight(),
    frameRate: Math.round((await track.computePacketStats(countedFrames)).averagePacketRate) || 0,
  }
}

/** Answers its length. */
export async function openSound(path: string, file: Blob): Promise<number> {
  open(path, file)
  const track = await soundTrackOf(path)
  if (!track) throw new Error(`${path} holds no sound that can be decoded`)
  return microseconds(await track.computeDuration())
}

/** The loudest sample of each bar, from 0 to 1. It keeps no more of the sound than a few milliseconds. */
export async function drawSound(path: string, file: Blob, barsPerSecond: number) {
  const duration = await openSound(path, file)
  const bars = Array.from({ length: Math.ceil((duration / second) * barsPerSecond) }, () => 0)
  for await (const piece of new AudioSampleSink((await soundTrackOf(path))!).samples()) {
    const { timestamp, sampleRate, numberOfFrames } = piece
    const samples = new Float32Array(numberOfFrames)
    piece.copyTo(samples, { format: 'f32-planar', planeIndex: 0 })
    piece.close()
    samples.forEach((sample, index) => {
      const bar = Math.floor((timestamp + index / sampleRate) * barsPerSecond)
      if (Math.abs(sample) > (bars[bar] ?? Infinity)) bars[bar] = Math.abs(sample)
    })
  }
  return { duration, bars }
}

/** Sound as it travels between the page and a worker, which has no `AudioBuffer`. */
export interface Samples {
  sampleRate: number
  channels: Float32Array<ArrayBuffer>[]
}

/** Decodes only that part of a file. Nothing for one without sound. */
export async function readSound(path: string, from: number, to: number): Promise<Samples | undefined> {
  const track = await soundTrackOf(path)
  if (!track) return undefined
  const [start, end] = [from / second, to / second]
  let sound: Samples | undefined
  let at = -Infinity
  for await (const piece of new AudioSampleSink(track).samples(start - runUp, end)) {
    const { sampleRate, numberOfChannels, numberOfFrames, timestamp } = piece
    const length = Math.ceil((end - start) * sampleRate)
    sound ??= {
      sampleRate,
      channels: Array.from({ length: Math.min(2, numberOfChannels) }, () => new Float32Array(length)),
    }
    const told = Math.round((timestamp - start) * sampleRate)
    if (Math.abs(told - at) > largestRounding * sampleRate) at = told
    const frameOffset = Math.max(0, -at)
    const frameCount = Math.min(numberOfFrames, length - at) - frameOffset
    for (let planeIndex = 0; frameCount > 0 && planeIndex < numberOfChannels; planeIndex++) {
      const place = { format: 'f32-planar', planeIndex, frameOffset, frameCount } as const
      const start = at + frameOffset
      const channel = sound.channels[planeIndex]
      if (channel) piece.copyTo(channel.subarray(start), place)
      else {
        const further = new Float32Array(frameCount)
        piece.copyTo(further, place)
        for (const side of sound.channels)
          further.forEach((sample, index) => (side[start + index]! += sample * furtherShare))
      }
    }
    at += numberOfFrames
    piece.close()
  }
  return sound
}
