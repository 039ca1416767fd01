import { clamp } from '../../../../model/numbers'
import type { RenderElement } from '../../../../model/render_element'
import { second } from './edit'

// Where an element lies on the time line. Nothing makes the video longer than its clips.

/** No bar is dragged shorter, and with less room before the video's end it couldn't be grasped. */
export const shortestPart = second / 2

const withLength = (element: RenderElement, start: number, length: number) =>
  length === element.length
    ? element.copyWith({ start })
    : element.copyWith(
        element.isSound
          ? { start, cutDuration: Math.ceil(length * element.speed) }
          : { start, duration: length },
      )

/** How long its file lets it be. */
const longestLength = ({ isSound, audioTime, cutStart, speed }: RenderElement) =>
  isSound ? Math.max(0, Math.trunc((audioTime - cutStart) / speed)) : Infinity

/** Within a video of that duration. One that would be left too little room is moved back. */
export function fitted(element: RenderElement, duration: number): RenderElement {
  const wanted = element.isAutoFit ? duration : element.length
  const length = Math.min(wanted, longestLength(element), duration)
  const hasRoom = duration - element.start >= Math.min(length, shortestPart)
  const start = element.isAutoFit ? 0 : hasRoom ? element.start : duration - length
  return withLength(element, start, Math.min(length, duration - start))
}

/** In its own row, unless it would lie over another element there. */
export function inFreeRow(element: RenderElement, all: readonly RenderElement[]): RenderElement {
  const { id, start, length } = element
  const taken = new Set(
    all
      .filter(other => other.id !== id && other.start < start + length && start < other.start + other.length)
      .map(other => other.row),
  )
  if (!taken.has(element.row)) return element
  let row = 0
  while (taken.has(row)) row++
  return element.copyWith({ row })
}

/** Where a finger holds a bar. */
export type Grip = 'start' | 'middle' | 'end'

/** After a finger has moved it by so much. From then on it no longer follows the video's length. */
export function dragged(before: RenderElement, grip: Grip, by: number, duration: number): RenderElement {
  const element = before.copyWith({ isAutoFit: false })
  const { start, length, isSound, cutStart, speed } = element
  const shortest = Math.min(length, shortestPart)
  if (grip === 'middle') return withLength(element, clamp(start + by, 0, duration - length), length)
  if (grip === 'end')
    return withLength(
      element,
      start,
      clamp(length + by, shortest, Math.min(longestLength(element), duration - start)),
    )
  const cut = clamp(by, -Math.min(start, isSound ? Math.trunc(cutStart / speed) : start), length - shortest)
  if (isSound) element.cutStart += Math.trunc(cut * speed)
  return withLength(element, start + cut, length - cut)
}
