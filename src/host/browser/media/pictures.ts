import { screenPicture } from '../../../utils/screen_picture'

const quality = 0.85

/** In pixels: a WebP has no longer side. */
const longestWebpSide = 16_383

/**
 * A picture of `source` as a file, no longer than `longestSide` on either side. Of a long screenshot or a panorama that
 * would leave a thin line: its shorter side keeps at least `leastSide`.
 */
export async function drawPicture(
  source: CanvasImageSource,
  { width, height }: { width: number; height: number },
  longestSide = Infinity,
  leastSide = 0,
): Promise<Blob> {
  const [shorter, longer] = [Math.min(width, height), Math.max(width, height)]
  const scale = Math.min(1, longestWebpSide / longer, Math.max(longestSide / longer, leastSide / shorter))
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
export async function redrawn(file: Blob, longestSide: number, leastSide?: number): Promise<Blob> {
  const picture = await createImageBitmap(await screenPicture(file))
  return drawPicture(picture, picture, longestSide, leastSide).finally(() => picture.close())
}

/** The first is enough for a message on every phone. The user waits for each that is tried. */
const sides = [640, 480, 320, 160]

/** The largest small version of a picture that takes up at most so many kilobytes. */
export async function thumbnail(file: Blob, kilobytes: number): Promise<Blob> {
  const picture = await createImageBitmap(await screenPicture(file))
  try {
    let small: Blob
    let index = 0
    do {
      const side = sides[index++]!
      small = await drawPicture(picture, picture, side, side / 4)
    } while (small.size > kilobytes * 1000 && index < sides.length)
    return small
  } finally {
    picture.close()
  }
}
