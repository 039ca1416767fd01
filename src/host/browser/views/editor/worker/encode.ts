import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  CanvasSource,
  getFirstEncodableAudioCodec,
  getFirstEncodableVideoCodec,
  Mp4OutputFormat,
  Output,
  Quality,
} from 'mediabunny'
import { motionDuration } from '../../../../../model/editor_motions'
import { contextOf, drawFrame } from '../draw_frame'
import { durationOf, type Edit, frameRate, lengthOf, second, videoSide } from '../edit'
import { ClipReader } from './frame_reader'
import type { Samples } from './sources'

const pictureQuality = new Quality({ bitrate: 3_000_000 })
const soundQuality = new Quality({ bitrate: 128_000 })

/** The most widely played that this browser can write. */
async function codecsFor({ sampleRate, channels }: Samples) {
  const video = await getFirstEncodableVideoCodec(['avc', 'vp9'], {
    width: videoSide,
    height: videoSide,
    quality: pictureQuality,
  })
  const audio = await getFirstEncodableAudioCodec(['aac', 'opus'], {
    sampleRate,
    numberOfChannels: channels.length,
    quality: soundQuality,
  })
  if (!video || !audio) throw new Error("This browser can't encode videos")
  return { video, audio }
}

/** One second of a sound, or what is left of it. */
function secondOf({ sampleRate, channels }: Samples, timestamp: number): AudioSample {
  const parts = channels.map(channel =>
    channel.subarray(timestamp * sampleRate, (timestamp + 1) * sampleRate),
  )
  const { length } = parts[0]!
  const data = new Float32Array(length * parts.length)
  parts.forEach((part, index) => data.set(part, index * length))
  return new AudioSample({
    data,
    format: 'f32-planar',
    numberOfChannels: parts.length,
    sampleRate,
    timestamp,
  })
}

/** When what is there from the start has come in, and before the first transition begins. */
const coverTimeOf = ({ clips }: Edit) => Math.min(motionDuration, lengthOf(clips[0]!) / 2)

/** Makes an MP4 that can be played while it loads, and its cover. Reports the part that is done, from 0 to 1. */
export async function encode(edit: Edit, sound: Samples, report: (done: number) => void) {
  const codecs = await codecsFor(sound)
  const context = contextOf(new OffscreenCanvas(videoSide, videoSide))
  const output = new Output({
    format: new Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new BufferTarget(),
  })
  const pictures = new CanvasSource(context.canvas, { codec: codecs.video, quality: pictureQuality })
  const sounds = new AudioSampleSource({ codec: codecs.audio, quality: soundQuality })
  output.addVideoTrack(pictures, { frameRate })
  output.addAudioTrack(sounds)

  const reader = new ClipReader()
  const draw = async (time: number) => drawFrame(context, edit, time, await reader.at(edit.clips, time))
  const frames = Math.max(1, Math.round((durationOf(edit.clips) / second) * frameRate))
  try {
    await draw(coverTimeOf(edit))
    const cover = await context.canvas.convertToBlob({ type: 'image/png' })
    await output.start()
    for (let frame = 0; frame < frames; frame++) {
      if (frame % frameRate === 0) {
        const piece = secondOf(sound, frame / frameRate)
        await sounds.add(piece).finally(() => piece.close())
      }
      await draw(Math.round((frame / frameRate) * second))
      await pictures.add(frame / frameRate, 1 / frameRate)
      report(frame / frames)
    }
    await output.finalize()
    return { video: new Blob([output.target.buffer!], { type: 'video/mp4' }), cover }
  } catch (error) {
    await output.cancel()
    throw error
  } finally {
    reader.close()
  }
}
