import { motionDuration, type Pose, transitionAt } from '../../../../model/editor_motions'
import { type FilterType, VideoTransferType } from '../../../../model/enum/editor'
import type { RenderElement } from '../../../../model/render_element'

// An edited video as plain data, which can travel to a worker. All times are whole microseconds.

export const second = 1_000_000
export const frameRate = 30
/** In pixels: of the preview as of the exported video. */
export const videoSide = 720

/** A part of a file, played at a speed. */
export interface Cut {
  readonly path: string
  readonly from: number
  readonly to: number
  readonly speed: number
  readonly volume: number
}

export interface Clip extends Cut {
  readonly key: number
  /** To the right, by 90 degrees each. */
  readonly turns: number
  /** What leads from it to the next one. */
  readonly transition: VideoTransferType
}

/** A stretch of the time line, without its end. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** A text or a picture. */
export interface Overlay
  extends Span, Pick<RenderElement, 'position' | 'size' | 'rotation' | 'animationType'> {
  readonly raster: ImageBitmap
}

export type Sound = Cut & Span

export interface Edit {
  /** Of the square in which overlays are placed, in units. */
  readonly side: number
  readonly clips: readonly Clip[]
  readonly filters: readonly (Span & { filterType: FilterType })[]
  /** The last lies on top. */
  readonly overlays: readonly Overlay[]
  /** All that is heard, the clips' own sound included. */
  readonly sounds: readonly Sound[]
}

export const covers = ({ start, end }: Span, time: number) => start <= time && time < end

/** How long it is on the time line. */
export const lengthOf = ({ from, to, speed }: Cut) => Math.round((to - from) / speed)

export const durationOf = (clips: readonly Clip[]) => clips.reduce((total, clip) => total + lengthOf(clip), 0)

/** Each clip with its place on the time line. */
export function placeClips(clips: readonly Clip[]): (Clip & Span)[] {
  let end = 0
  return clips.map(clip => ({ ...clip, start: end, end: (end += lengthOf(clip)) }))
}

/** Where in its file a clip or sound is at a time of the video. */
export const timeInFile = ({ from, speed, start }: Sound, time: number) =>
  from + Math.round((time - start) * speed)

/** The clip that is seen at a time, and the one after it. The last one stays at the end. */
export function clipAt(clips: readonly Clip[], time: number) {
  const placed = placeClips(clips)
  const index = placed.findLastIndex(({ start }) => start <= time)
  return { previous: placed[index - 1], clip: placed[index], next: placed[index + 1] }
}

/** A transition lies evenly on both sides of its cut, and takes at most half of either clip. */
export function poseOfClipAt(clips: readonly Clip[], time: number): Pose {
  const { previous, clip, next } = clipAt(clips, time)
  for (const [one, other] of [
    [previous, clip],
    [clip, next],
  ]) {
    if (!one || !other) continue
    const length = Math.min(motionDuration, lengthOf(one), lengthOf(other))
    const t = 0.5 + (time - other.start) / length
    if (t > 0 && t < 1) return transitionAt(one.transition, t)
  }
  return transitionAt(VideoTransferType.NONE, 0)
}
