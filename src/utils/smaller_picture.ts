import type { PictureRequest } from './picture_worker'

/** A copy of a picture, made beside the page's own thread. */
export async function smallerPicture(request: PictureRequest): Promise<Blob> {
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
