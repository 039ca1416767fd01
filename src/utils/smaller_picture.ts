import { extensionOf } from './file_type'
import type { PictureRequest } from './picture_worker'
import type { Size } from './screen_picture'

/** In pixels, which is 128 MB once it is decoded: with more the browser halts every frame until that is done. */
const mostPixels = 32e6
/** In pixels: more than the width of any phone's screen. */
const widestScreen = 2048

/** A copy of a picture that a screen can use whole; the file itself where a copy would save no memory. */
export async function smallerPicture(file: Blob, { width, height }: Size): Promise<Blob> {
  const area = width * height
  const scale = Math.min(1, widestScreen / Math.min(width, height), Math.sqrt(mostPixels / area))
  if (scale === 1) return file
  const copy = () => draw({ file, width, height, scale })
  if (area > mostPixels) return copy()
  // Only a JPEG can be made smaller while it is decoded. Any other would be decoded whole for the copy.
  if ((await extensionOf(file)) !== 'jpg') return file
  // One whose end is missing can't be copied, though the browser shows the rest.
  return copy().catch(() => file)
}

/** Beside the page's own thread. */
async function draw(request: PictureRequest): Promise<Blob> {
  const worker = new Worker(new URL('./picture_worker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Blob | null>) =>
        data ? resolve(data) : reject(new Error('The picture is too large'))
      worker.onerror = () => reject(new Error('The picture could not be made smaller'))
      worker.postMessage(request)
    })
  } finally {
    // Its memory, too, is wanted back at once.
    worker.terminate()
  }
}
