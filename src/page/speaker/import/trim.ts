// The part of a sound that lies between two handles. All times are whole microseconds.
import { clamp } from '../../../model/numbers'

export interface Trim {
  start: number
  end: number
  /** Of the whole sound. */
  duration: number
}

export type Handle = 'start' | 'end'

const second = 1_000_000
export const shortestClip = 2 * second
const mostSeconds = 12
export const tooShort = '上传语音时长需大于2秒'

/** The bare samples in which speech is recognised: 16 bits, 16,000 times a second. */
const bytesPerSecond = 32_000

/** In a longer sound, the smallest move of a finger is too far to trim a clip. */
const longestToTrim = 600 * second

/** What is kept until a handle is moved: all of a sound, or the beginning of a long one. */
export function firstTrim(bytes: number): Trim {
  const duration = Math.round((bytes / bytesPerSecond) * second)
  return { start: 0, end: duration > longestToTrim ? mostSeconds * second : duration, duration }
}

/**
 * A handle stops at its end of the sound. A move that would carry it past the other is ignored as a whole. In a long
 * sound the other one comes along instead, and the part stays one that can be a clip.
 */
export function moveHandle(trim: Trim, handle: Handle, by: number): Trim {
  const { start, end, duration } = trim
  const time = clamp(Math.round(trim[handle] + by), 0, duration)
  const moved = { ...trim, [handle]: time }
  if (duration > longestToTrim && objectionTo(moved)) {
    const shift = clamp(Math.round(by), -start, duration - end)
    return { start: start + shift, end: end + shift, duration }
  }
  return moved.start > moved.end ? trim : moved
}

export const cutSeconds = ({ start, end }: Trim) => Math.trunc((end - start) / second)

/** Why the part can't be a clip, if it can't. Only whole seconds count. */
export function objectionTo(trim: Trim): string | undefined {
  if (trim.end - trim.start < shortestClip) return tooShort
  return cutSeconds(trim) > mostSeconds ? '上传语音时长需小于12秒' : undefined
}
