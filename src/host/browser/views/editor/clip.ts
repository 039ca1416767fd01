import type { Files } from '../../../../channel/phone'
import { countFrames, measureVideo } from '../../media/videos'

/** As the app hears of it. The duration is in microseconds. */
export interface ClipInfo {
  frameWidth: number
  frameHeight: number
  frameRatio: number
  frameRate: number
  duration: number
  rotation: number
}

/** A part of a video file on the time line. Times are in seconds. */
export interface Clip {
  readonly key: number
  readonly file: Blob
  readonly info: ClipInfo
  readonly player: HTMLVideoElement
  readonly from: number
  readonly to: number
  speed: number
  /** From 0 to 1. */
  volume: number
  /** To the right, by 90 degrees each. */
  turns: number
}

let keys = 0

export async function openClip(files: Files, path: string): Promise<Clip> {
  const file = await files.read(path)
  const { width, height, duration } = await measureVideo(file)
  const frames = await countFrames(file, duration)
  const info = {
    frameWidth: width,
    frameHeight: height,
    frameRatio: width / height || 1,
    frameRate: Math.round((frames / duration) * 1e6) || 0,
    duration,
    rotation: 0,
  }
  return addPlayer({ file, info, from: 0, to: duration / 1e6, speed: 1, volume: 1, turns: 0 })
}

function addPlayer(clip: Omit<Clip, 'key' | 'player'>): Clip {
  const player = document.createElement('video')
  player.playsInline = true
  player.preload = 'auto'
  player.src = URL.createObjectURL(clip.file)
  player.currentTime = clip.from
  return { ...clip, key: ++keys, player }
}

export const copyOf = (clip: Clip, changes: Partial<Clip> = {}) => addPlayer({ ...clip, ...changes })

export function closeClip({ player }: Clip) {
  player.pause()
  URL.revokeObjectURL(player.src)
  player.removeAttribute('src')
  player.load()
  player.remove()
}

/** How long it is on the time line. */
export const lengthOf = ({ from, to, speed }: Clip) => (to - from) / speed
