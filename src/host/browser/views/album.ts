import type { Files } from '../../../channel/phone'
import { screenPicture } from '../../../utils/screen_picture'
import { extensionOf } from '../media/file_type'
import { drawPicture } from '../media/pictures'
import { coverOf, measureVideo } from '../media/videos'

// A page can't look into the phone's gallery, so this one grows with what the user takes and picks. It lies outside
// every cache that the app cleans.

export type Kind = 'photos' | 'videos'

export interface AlbumItem {
  path: string
  /** In milliseconds; 0 for a photo. */
  duration: number
}

/** The longer side of what the grid shows, in pixels. */
const thumbnailSide = 360

const folderOf = (files: Files, kind: Kind) => `${files.supportDirectory}/imported/${kind}`
const thumbnailOf = (files: Files, name: string) => `${files.supportDirectory}/imported/thumbnails/${name}`
const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** Names begin with the time, so that they sort by it, and go on with the duration. */
const itemAt = (path: string): AlbumItem => ({ path, duration: Number(nameOf(path).split('_')[1]) })

export async function listAlbum(files: Files, kind: Kind): Promise<AlbumItem[]> {
  const entries = await files.list(folderOf(files, kind))
  return entries
    .map(({ path }) => itemAt(path))
    .sort((one, other) => (nameOf(one.path) < nameOf(other.path) ? 1 : -1))
}

export async function thumbnailFor(files: Files, kind: Kind, path: string): Promise<Blob> {
  const stored = thumbnailOf(files, nameOf(path))
  if (await files.exists(stored)) return files.read(stored)
  return makeThumbnail(kind, await files.read(path))
}

async function makeThumbnail(kind: Kind, file: Blob): Promise<Blob> {
  const picture = await createImageBitmap(await (kind === 'videos' ? coverOf(file) : screenPicture(file)))
  try {
    return await drawPicture(picture, picture, thumbnailSide)
  } finally {
    picture.close()
  }
}

let additions = 0

/** Keeps a copy. Fails for what can't be shown. */
export async function addToAlbum(files: Files, kind: Kind, file: Blob): Promise<AlbumItem> {
  const thumbnail = await makeThumbnail(kind, file)
  const duration = kind === 'videos' ? Math.round((await measureVideo(file)).duration / 1000) : 0
  const order = `${additions++ % 1000}`.padStart(3, '0')
  const name = `${Date.now()}${order}_${duration}_.${await extensionOf(file)}`
  await files.write(thumbnailOf(files, name), thumbnail)
  await files.write(`${folderOf(files, kind)}/${name}`, file)
  return itemAt(`${folderOf(files, kind)}/${name}`)
}

/** Since the app has begun, by the paths at which the camera left them. */
const taken = new Set<string>()

/** The same for what the camera has just taken. Each open grid tells of it, and it is kept once. */
export async function addTaken(files: Files, kind: Kind, path: string) {
  if (taken.has(path)) return
  taken.add(path)
  await addToAlbum(files, kind, await files.read(path))
}
