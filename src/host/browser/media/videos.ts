import { drawPicture } from './pictures'

/** Where the cover is taken from, in seconds: the first picture is often black. */
const coverTime = 0.1

/** Lets `look` see a video whose first picture is there. */
export async function withVideo<T>(file: Blob, look: (video: HTMLVideoElement) => Promise<T>): Promise<T> {
  const video = document.createElement('video')
  const url = URL.createObjectURL(file)
  try {
    video.muted = true
    video.preload = 'auto'
    video.src = url
    await reached(video, 'loadeddata')
    // A sound, or a video of which this phone can only play the sound.
    if (!video.videoWidth) throw new Error('No picture')
    return await look(video)
  } finally {
    video.removeAttribute('src')
    video.load()
    URL.revokeObjectURL(url)
  }
}

const reached = (video: HTMLVideoElement, event: string) =>
  new Promise<void>((resolve, reject) => {
    video.addEventListener(event, () => resolve(), { once: true })
    video.addEventListener('error', () => reject(new Error(`No video: ${video.error?.message}`)), {
      once: true,
    })
  })

export async function seek(video: HTMLVideoElement, seconds: number) {
  const done = reached(video, 'seeked')
  video.currentTime = seconds
  await done
}

/** What it shows now. */
const frameOf = (video: HTMLVideoElement) =>
  drawPicture(video, { width: video.videoWidth, height: video.videoHeight })

/** The duration is in microseconds. */
export const measureVideo = (file: Blob) =>
  withVideo(file, async video => {
    // Recordings don't say how long they are; at their end it shows.
    if (!Number.isFinite(video.duration)) await seek(video, Number.MAX_SAFE_INTEGER)
    const { videoWidth: width, videoHeight: height, duration } = video
    return { width, height, duration: Math.round(duration * 1e6), size: file.size }
  })

const watchedFrames = 6
/** In milliseconds. A hidden page shows no frames. */
const longestWatch = 1000

/** How many pictures a video of that many microseconds has, by the pace of its first ones. */
export const countFrames = (file: Blob, duration: number) =>
  withVideo(file, async video => {
    const times: number[] = []
    const watched = new Promise<void>(resolve => {
      const watch: VideoFrameRequestCallback = (_, { mediaTime }) => {
        times.push(mediaTime)
        if (times.length < watchedFrames) video.requestVideoFrameCallback(watch)
        else resolve()
      }
      video.requestVideoFrameCallback(watch)
      video.onended = () => resolve()
      setTimeout(resolve, longestWatch)
    })
    await video.play()
    await watched
    video.pause()
    // Some may have been left out while the phone was busy.
    const steps = times.slice(1).map((time, index) => time - times[index]!)
    return steps.length ? Math.round(duration / 1e6 / Math.min(...steps)) : 1
  })

export const coverOf = (file: Blob) =>
  withVideo(file, async video => {
    await seek(video, Math.min(coverTime, video.duration / 2 || 0))
    return frameOf(video)
  })
