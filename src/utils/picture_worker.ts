import { decodeSmaller, type Reduction } from './decode_smaller'

// Makes one smaller copy of a picture, and answers null when that can't be decoded.

export interface PictureRequest extends Reduction {
  file: Blob
}

const quality = 0.9

async function shrink({ file, ...reduction }: PictureRequest): Promise<Blob> {
  const picture = await decodeSmaller(file, reduction).catch(() => createImageBitmap(file))
  const { width, height, scale } = reduction
  const canvas = new OffscreenCanvas(Math.ceil(width * scale), Math.ceil(height * scale))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality })
}

addEventListener('message', ({ data }: MessageEvent<PictureRequest>) =>
  shrink(data).then(
    copy => postMessage(copy),
    () => postMessage(null),
  ),
)
