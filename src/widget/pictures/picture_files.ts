import { phone } from '../../channel/phone'
import { pictureSizeAt, screenPicture } from '../../utils/screen_picture'

/** A picture in a file. One that was replaced by another is a new picture, though its path is the same. */
interface FileImageEx {
  fileLength: number
  lastModified: number
  /** What `<img>` shows. */
  url: string
}

/** More than any screen shows. The browser keeps what is on screen, also without its address. */
const capacity = 500

/** By what the picture is named by; the latest used is the last. */
const pictures = new Map<string, FileImageEx>()

/** The address of a picture that was shown before: reading a file again would leave the first frame empty. */
export function knownPicture(value: string): string | undefined {
  const picture = pictures.get(value)
  if (!picture) return undefined
  pictures.delete(value)
  pictures.set(value, picture)
  return picture.url
}

export function forgetPicture(value: string) {
  const picture = pictures.get(value)
  if (picture) URL.revokeObjectURL(picture.url)
  pictures.delete(value)
}

const opening = new Map<string, Promise<boolean>>()

/** Gives the file at `path` an address, which `knownPicture` then answers for `value`. False for what is no picture. */
export function openPicture(value: string, path: string): Promise<boolean> {
  const running = opening.get(value)
  if (running) return running
  const isOpen = open(value, path)
    .then(
      () => true,
      () => {
        forgetPicture(value)
        return false
      },
    )
    .finally(() => opening.delete(value))
  opening.set(value, isOpen)
  return isOpen
}

async function open(value: string, path: string) {
  const file = await phone().files.read(path)
  const lastModified = file instanceof File ? file.lastModified : 0
  const known = pictures.get(value)
  if (known?.fileLength === file.size && known.lastModified === lastModified) return
  const url = await addressOf(file)
  forgetPicture(value)
  pictures.set(value, { fileLength: file.size, lastModified, url })
  const [oldest] = pictures.keys()
  if (pictures.size > capacity) forgetPicture(oldest!)
}

/** In bytes: a larger file is loaded whole only if it is shown as it is. */
const smallFile = 1e6

/** The browser has the picture at hand then, so `<img>` shows it at once. */
async function addressOf(file: Blob): Promise<string> {
  const url = URL.createObjectURL(file)
  try {
    const picture = await screenPicture(file, file.size > smallFile ? undefined : await pictureSizeAt(url))
    if (picture === file) {
      await pictureSizeAt(url)
      return url
    }
    URL.revokeObjectURL(url)
    return URL.createObjectURL(picture)
  } catch (error) {
    URL.revokeObjectURL(url)
    throw error
  }
}
