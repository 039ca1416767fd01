import { drawPicture } from '../../media/pictures'
import { type Clip, lengthOf } from './clip'

/** In pixels. */
const frameSide = 120
const mostFrames = 40

/** So many pictures of a clip, evenly spread over it, in their order as they are found. */
export async function* framesOf(clip: Clip, pause: number): AsyncGenerator<string> {
  const video = document.createElement('video')
  video.muted = true
  video.preload = 'auto'
  const url = URL.createObjectURL(clip.file)
  const reached = (event: string) =>
    new Promise((resolve, reject) => {
      video.addEventListener(event, resolve, { once: true })
      video.addEventListener('error', reject, { once: true })
    })
  try {
    video.src = url
    await reached('loadeddata')
    for (let time = clip.from; time < clip.to; time += pause * clip.speed) {
      const there = reached('seeked')
      video.currentTime = time
      await there
      const size = { width: video.videoWidth, height: video.videoHeight }
      yield URL.createObjectURL(await drawPicture(video, size, frameSide))
    }
  } finally {
    video.removeAttribute('src')
    video.load()
    URL.revokeObjectURL(url)
  }
}

/** In seconds: a long clip repeats its pictures. */
export const frameLength = (clip: Clip, shortest: number) => Math.max(shortest, lengthOf(clip) / mostFrames)
