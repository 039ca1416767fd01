import type { Files } from '../../../../channel/phone'
import { AnimationType, RenderElementType } from '../../../../model/enum/editor'
import { playable } from '../../media/sounds'

/** What the app sends of a text, picture or sound over the video. Times are in microseconds, lengths in units. */
export interface EditedElement {
  id: string
  type: RenderElementType
  start: number
  duration: number
  cutStart: number
  cutDuration: number
  speed: number
  volume: number
  row: number
  text: string
  audioName: string
  audioPath: string
  position: { x: number; y: number }
  size: { width: number; height: number }
  rotation: number
  animationType: AnimationType
  /** The picture of it: four bytes a pixel, in the screen's own pixels. */
  data: Uint8Array | null
}

export const isSound = ({ type }: EditedElement) =>
  type === RenderElementType.Music || type === RenderElementType.Audio

/** How long it is on the time line. */
export const lengthOfElement = (element: EditedElement) =>
  isSound(element) ? Math.trunc(element.cutDuration / (element.speed || 1)) : element.duration

const entrances: Record<AnimationType, Keyframe> = {
  [AnimationType.NONE]: {},
  [AnimationType.FADE_IN]: { opacity: 0 },
  [AnimationType.ZOOM_IN]: { scale: 0 },
  [AnimationType.ZOOM_OUT]: { scale: 2, opacity: 0 },
  [AnimationType.DROP_IN]: { translate: '0 -100%', opacity: 0 },
  [AnimationType.MOVE_IN]: { translate: '-100% 0', opacity: 0 },
  [AnimationType.ROTATE_IN]: { rotate: '-180deg', opacity: 0 },
  [AnimationType.BLUR_IN]: { filter: 'blur(10px)', opacity: 0 },
}
const entranceTime = 500

/** One that can be seen or heard while the video plays. The time is that on the time line. */
export interface Layer {
  follow(time: number, isPlaying: boolean): void
  remove(): void
}

const isLive = (element: EditedElement, time: number) =>
  time >= element.start && time < element.start + lengthOfElement(element)

/** Shown only while it plays: the app draws what can be moved itself. */
export function pictureLayer(stage: HTMLElement, element: EditedElement): Layer {
  const { data, size, position, rotation, animationType } = element
  const canvas = document.createElement('canvas')
  canvas.width = Math.trunc(size.width * devicePixelRatio)
  canvas.height = Math.trunc(size.height * devicePixelRatio)
  if (data?.length === canvas.width * canvas.height * 4)
    canvas
      .getContext('2d')!
      .putImageData(new ImageData(new Uint8ClampedArray(data), canvas.width, canvas.height), 0, 0)
  Object.assign(canvas.style, {
    position: 'absolute',
    left: `${position.x}px`,
    top: `${position.y}px`,
    width: `${size.width}px`,
    height: `${size.height}px`,
    transform: `rotate(${rotation}rad)`,
    visibility: 'hidden',
  })
  stage.append(canvas)
  return {
    follow(time, isPlaying) {
      const visibility = isPlaying && isLive(element, time) ? 'visible' : 'hidden'
      if (canvas.style.visibility === visibility) return
      canvas.style.visibility = visibility
      if (visibility === 'visible' && time - element.start < entranceTime * 1000)
        canvas.animate([entrances[animationType], {}], { duration: entranceTime, easing: 'ease-out' })
    },
    remove: () => canvas.remove(),
  }
}

export function soundLayer(files: Files, element: EditedElement): Layer {
  const audio = new Audio()
  audio.volume = Math.min(1, element.volume)
  audio.playbackRate = element.speed || 1
  const open = async () => {
    audio.src = URL.createObjectURL(await playable(await files.read(element.audioPath)))
  }
  void open()
  return {
    follow(time, isPlaying) {
      if (!isPlaying || !isLive(element, time)) return audio.pause()
      if (!audio.paused) return
      audio.currentTime = (element.cutStart + (time - element.start) * audio.playbackRate) / 1e6
      void audio.play().catch(() => {})
    },
    remove() {
      audio.pause()
      URL.revokeObjectURL(audio.src)
    },
  }
}
