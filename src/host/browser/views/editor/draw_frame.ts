import { type Filter, filters } from '../../../../model/editor_filters'
import { animationAt, motionDuration, type Pose } from '../../../../model/editor_motions'
import type { Size } from '../../../../model/element_painters'
import { clipAt, covers, type Edit, type Overlay, poseOfClipAt } from './edit'

type Context = OffscreenCanvasRenderingContext2D

/** A decoded frame of a clip, upright as its camera meant it. */
export interface Picture {
  readonly displayWidth: number
  readonly displayHeight: number
  draw(context: Context, x: number, y: number, width: number, height: number): void
}

/** An animation's blur is that of a small label; a text over a video is about three times as large. */
const blurGain = 3

/** Without a graphics processor, an "accelerated" canvas is several times slower than one in memory. */
export const contextOf = (canvas: OffscreenCanvas) =>
  canvas.getContext('2d', { alpha: false, willReadFrequently: true })!

const aboutOrigin = ({ width, height }: Size) => [-width / 2, -height / 2, width, height] as const

/** Draws a picture about the origin, its sides multiplied by `scale`. */
export function drawPicture(
  context: Context,
  picture: Picture,
  scale: number,
  turns: number,
  looks: Filter[],
) {
  const box = aboutOrigin({ width: picture.displayWidth * scale, height: picture.displayHeight * scale })
  context.save()
  context.rotate((turns * Math.PI) / 2)
  // A filter would otherwise work through the whole canvas.
  context.beginPath()
  context.rect(...box)
  context.clip()
  context.filter =
    looks
      .map(({ css }) => css)
      .join(' ')
      .trim() || 'none'
  picture.draw(context, ...box)
  context.filter = 'none'
  context.globalCompositeOperation = 'soft-light'
  for (const { tint } of looks) {
    if (!tint) continue
    context.fillStyle = tint
    context.fillRect(...box)
  }
  context.restore()
}

/** Moves the origin to the middle of what takes the pose. */
function takePose(context: Context, pose: Pose, x: number, y: number, side: number) {
  context.translate(x + pose.x * side, y + pose.y * side)
  context.rotate(pose.rotation)
  context.scale(pose.scale, pose.scale)
  context.globalAlpha = pose.opacity
}

function drawClip(context: Context, { clips, filters: spans }: Edit, time: number, picture: Picture) {
  const side = context.canvas.width
  const pose = poseOfClipAt(clips, time)
  const looks = spans.filter(span => covers(span, time)).map(({ filterType }) => filters[filterType])
  const scale = side / Math.max(picture.displayWidth, picture.displayHeight)
  context.save()
  takePose(context, pose, side / 2, side / 2, side)
  drawPicture(context, picture, scale, clipAt(clips, time).clip?.turns ?? 0, looks)
  context.restore()
  if (!pose.veil) return
  context.globalAlpha = pose.veil.opacity
  context.fillStyle = pose.veil.color
  context.fillRect(0, 0, side, side)
  context.globalAlpha = 1
}

function drawOverlay(context: Context, overlay: Overlay, time: number, side: number) {
  const { start, end, position, size, rotation, animationType, raster } = overlay
  const pixelsPerUnit = context.canvas.width / side
  const pose = animationAt(animationType, (time - start) / Math.min(motionDuration, end - start))
  context.save()
  context.scale(pixelsPerUnit, pixelsPerUnit)
  takePose(context, pose, position.x + size.width / 2, position.y + size.height / 2, side)
  context.rotate(rotation)
  if (pose.blur) context.filter = `blur(${pose.blur * blurGain * pixelsPerUnit}px)`
  context.drawImage(raster, ...aboutOrigin(size))
  context.restore()
}

/**
 * The video at a time, over the whole of a square canvas: the preview, each frame of the export and the cover.
 * `picture` is what the clip shows then. Nothing depends on what was drawn before.
 */
export function drawFrame(context: Context, edit: Edit, time: number, picture: Picture | undefined) {
  context.fillStyle = '#000'
  context.fillRect(0, 0, context.canvas.width, context.canvas.height)
  if (picture) drawClip(context, edit, time, picture)
  for (const overlay of edit.overlays)
    if (covers(overlay, time)) drawOverlay(context, overlay, time, edit.side)
}
