import { type Filter, filters } from '../../../../../model/editor_filters'
import { contextOf, drawPicture, type Picture } from '../draw_frame'
import type { Clip } from '../edit'
import { FrameReader } from './frame_reader'

// The small square pictures of the time line and of the panels.

/** In pixels. */
const side = 128

function squareOf(picture: Picture, turns = 0, looks: Filter[] = []): OffscreenCanvas {
  const context = contextOf(new OffscreenCanvas(side, side))
  context.translate(side / 2, side / 2)
  context.imageSmoothingQuality = 'medium'
  drawPicture(context, picture, side / Math.min(picture.displayWidth, picture.displayHeight), turns, looks)
  return context.canvas
}

const fileOf = async (canvas: OffscreenCanvas) =>
  new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })).arrayBuffer())

async function reading<T>(path: string, use: (pictureAt: (time: number) => Promise<Picture>) => Promise<T>) {
  const reader = new FrameReader(path)
  try {
    return await use(reader.at)
  } finally {
    await reader.close()
  }
}

/** Reports a picture of a file for each time, in their order. */
export const film = (path: string, times: number[], report: (file: Uint8Array<ArrayBuffer>) => void) =>
  reading(path, async pictureAt => {
    for (const time of times) report(await fileOf(squareOf(await pictureAt(time))))
  })

const squareAt = ({ path, turns }: Clip, time: number) =>
  reading(path, async pictureAt => squareOf(await pictureAt(time), turns))

/** The time is that in the clip's file. */
export const still = async (clip: Clip, time: number) => fileOf(await squareAt(clip, time))

/** The same under each filter. */
export async function filteredStills(clip: Clip, time: number) {
  const square = await squareAt(clip, time)
  const picture: Picture = {
    displayWidth: side,
    displayHeight: side,
    draw: (context, ...box) => context.drawImage(square, ...box),
  }
  return Promise.all(Object.values(filters).map(filter => fileOf(squareOf(picture, 0, [filter]))))
}
