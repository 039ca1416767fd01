import { AnimationType, VideoTransferType } from './enum/editor'
import { clamp } from './numbers'

// How texts and pictures come in, and how one clip leads to the next. Each is a function of t, which runs from 0 to 1:
// the tiles that offer them and the video itself go by the same rows.

/** How something differs from its rest. It is scaled and turned about its middle. */
export interface Pose {
  /** To the right and down, as a part of the side of the square in which it stands. */
  x: number
  y: number
  scale: number
  /** In radians. */
  rotation: number
  opacity: number
  /** The deviation, in units. */
  blur: number
  /** A colour that covers it, and how much. */
  veil?: { color: string; opacity: number }
}

interface Motion {
  label: string
  at(t: number): Partial<Pose>
}

const rest: Pose = { x: 0, y: 0, scale: 1, rotation: 0, opacity: 1, blur: 0 }
const poseOf = (motion: Motion, t: number): Pose => ({ ...rest, ...motion.at(clamp(t, 0, 1)) })

/** In microseconds. */
export const motionDuration = 1_000_000

export const animations: Record<AnimationType, Motion> = {
  [AnimationType.NONE]: { label: '无', at: () => ({}) },
  [AnimationType.FADE_IN]: { label: '渐变', at: t => ({ opacity: t ** 3 }) },
  [AnimationType.ZOOM_IN]: { label: '缩放', at: t => ({ scale: t ** 3 }) },
  [AnimationType.ZOOM_OUT]: { label: '收缩', at: t => ({ scale: (3 - 2 * t) ** 3 }) },
  [AnimationType.DROP_IN]: { label: '掉落', at: t => ({ y: (t - 1) ** 3 }) },
  [AnimationType.MOVE_IN]: { label: '移动', at: t => ({ x: (t - 1) ** 3 }) },
  [AnimationType.ROTATE_IN]: { label: '旋转', at: t => ({ rotation: 2 * Math.PI * (1 - t) ** 3 }) },
  [AnimationType.BLUR_IN]: { label: '模糊', at: t => ({ blur: 3 * (1 - t) ** 3 }) },
}

export const animationAt = (type: AnimationType, t: number) => poseOf(animations[type], t)

/** One clip is seen at a time: the first leaves, then the second comes. */
export const showsSecondClip = (t: number) => t >= 0.5

/** How far the clip that is seen is from its rest: 1 at the cut. */
const away = (t: number) => 1 - Math.abs(2 * t - 1)
/** The same for a movement that goes on in one direction: out on one side, in from the other. */
const across = (t: number) => (showsSecondClip(t) ? -away(t) : away(t))

export const transitions: Record<VideoTransferType, Motion> = {
  [VideoTransferType.NONE]: { label: '无', at: () => ({}) },
  [VideoTransferType.BLACK]: { label: '渐黑', at: t => ({ veil: { color: '#000', opacity: away(t) } }) },
  [VideoTransferType.WHITE]: { label: '渐白', at: t => ({ veil: { color: '#fff', opacity: away(t) } }) },
  [VideoTransferType.ZOOM_IN]: { label: '缩小', at: t => ({ scale: (1 - away(t)) ** 2 }) },
  [VideoTransferType.ZOOM_OUT]: { label: '放大', at: t => ({ scale: 1 + away(t) }) },
  [VideoTransferType.LEFT_IN]: { label: '左滑', at: t => ({ x: across(t) }) },
  [VideoTransferType.RIGHT_IN]: { label: '右滑', at: t => ({ x: -across(t) }) },
  [VideoTransferType.TOP_IN]: { label: '上滑', at: t => ({ y: away(t) ** 2 }) },
  [VideoTransferType.BOTTOM_IN]: { label: '下滑', at: t => ({ y: -across(t) }) },
}

export const transitionAt = (type: VideoTransferType, t: number) => poseOf(transitions[type], t)

/** A pose without its veil as CSS, for what stands in a square of that many units. */
export const styleOfPose = ({ x, y, scale, rotation, opacity, blur }: Pose, side: number) => ({
  transform: `translate(${x * side}px, ${y * side}px) rotate(${rotation}rad) scale(${scale})`,
  opacity: `${opacity}`,
  filter: blur ? `blur(${blur}px)` : 'none',
})
