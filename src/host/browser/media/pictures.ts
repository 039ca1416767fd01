import { screenPicture } from '../../../utils/screen_picture'

const quality = 0.85

/** A picture of `source`, no longer than `longestSide` on either side, as a file. */
export async function drawPicture(
  source: CanvasImageSource,
  { width, height }: { width: number; height: number },
  longestSide = Infinity,
): Promise<Blob> {
  const scale = Math.min(1, longestSide / Math.max(width, height))
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  )
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(source, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob({ type: 'image/webp', quality })
}

/** A picture's pixels alone, without what the camera has noted beside them. */
export async function redrawn(file: Blob, longestSide: number): Promise<Blob> {
  const picture = await createImageBitmap(await screenPicture(file))
  return drawPicture(picture, picture, longestSide).finally(() => picture.close())
}

/** The first is enough for a message on every phone. The user waits for each that is tried. */
const sides = [640, 480, 320, 160]

/** The largest small version of a picture that takes up at most so many kilobytes. */
export async function thumbnail(file: Blob, kilobytes: number): Promise<Blob> {
  const picture = await createImageBitmap(await screenPicture(file))
  try {
    let small: Blob
    let index = 0
    do small = await drawPicture(picture, picture, sides[index++])
    while (small.size > kilobytes * 1000 && index < sides.length)
    return small
  } finally {
    picture.close()
  }
}
