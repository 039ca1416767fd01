import { extensionOf } from './file_type'

export interface Size {
  width: number
  height: number
}

/** In pixels, which is 64 MB once it is decoded: as much as a cheap phone has to spare. */
const usualPixels = 16e6

/** The size in which a picture is shown, which the camera may have noted beside the pixels. They aren't decoded for it. */
export async function pictureSizeAt(url: string): Promise<Size> {
  const picture = new Image()
  picture.src = url
  await new Promise((resolve, reject) => {
    picture.onload = resolve
    picture.onerror = () => reject(new Error('No picture'))
  })
  return { width: picture.naturalWidth, height: picture.naturalHeight }
}

/** In bytes: a JPEG tells its size, and how it is turned, before its pixels. */
const beginning = 1e6

export async function pictureSize(file: Blob): Promise<Size> {
  const measure = (part: Blob) => {
    const url = URL.createObjectURL(part)
    return pictureSizeAt(url).finally(() => URL.revokeObjectURL(url))
  }
  // The browser would keep a large file for a while, of which nothing more is needed.
  if (file.size > beginning && (await extensionOf(file)) === 'jpg')
    return measure(file.slice(0, beginning)).catch(() => measure(file))
  return measure(file)
}

/** The file itself, or a smaller copy of a picture that is larger than a screen can use: the page never decodes that. */
export async function screenPicture(file: Blob, size?: Size): Promise<Blob> {
  const shown = size ?? (await pictureSize(file))
  if (shown.width * shown.height <= usualPixels) return file
  // Hardly any picture is so large.
  const { smallerPicture } = await import('./smaller_picture')
  return smallerPicture(file, shown)
}
