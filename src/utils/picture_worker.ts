// Makes one smaller copy of a picture, and answers null when that can't be decoded.

export interface PictureRequest {
  file: Blob
  width: number
  height: number
}

const quality = 0.9

async function shrink({ file, width, height }: PictureRequest): Promise<Blob> {
  const context = new OffscreenCanvas(width, height).getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(await createImageBitmap(file), 0, 0, width, height)
  return context.canvas.convertToBlob({ type: 'image/jpeg', quality })
}

addEventListener('message', ({ data }: MessageEvent<PictureRequest>) =>
  shrink(data).then(
    copy => postMessage(copy),
    () => postMessage(null),
  ),
)
