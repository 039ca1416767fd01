import { frameOf, seek, withVideo } from '../../media/videos'
import { type Clip, lengthOf } from './clip'

/** In pixels. */
const frameSide = 120
const mostFrames = 40

/** Finds a picture of a clip every `pause` seconds, in their order, as long as `take` wants more. */
export const findFrames = (clip: Clip, pause: number, take: (frame: Blob) => boolean) =>
  withVideo(clip.file, async video => {
    for (let time = clip.from; time < clip.to; time += pause * clip.speed) {
      await seek(video, time)
      if (!take(await frameOf(video, frameSide))) return
    }
  })

/** In seconds: a long clip repeats its pictures. */
export const frameLength = (clip: Clip, shortest: number) => Math.max(shortest, lengthOf(clip) / mostFrames)
