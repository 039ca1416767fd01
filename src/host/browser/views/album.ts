import type { Files } from '../../../channel/phone'
import { DirectoryInfo } from '../../../utils/directory_info'
import { screenPicture } from '../../../utils/screen_picture'
import { extensionOf } from '../../../utils/file_type'
import { drawPicture } from '../media/pictures'
import { coverOf, measureVideo } from '../media/videos'

// A page can't look into the phone's gallery, so this one grows with what the user takes and picks.

export type Kind = 'photos' | 'videos'

export interface AlbumItem {
  path: string
  /** In milliseconds; 0 for a photo. */
  duration: number
}

/** The longer side of what the grid shows, in pixels. */
const thumbnailSide = 360
/** The shorter one, which fills a cell: a long screenshot is seen in part, and sharply. In pixels. */
const leastSide = 270

interface Place {
  /** With a folder for each kind. */
  items: string
  thumbnails: string
}

/** What was taken here is nowhere else: it lies outside every cache that the app cleans. */
const takenPlace = ({ supportDirectory }: Files): Place => ({
  items: `${supportDirectory}/imported`,
  thumbnails: `${supportDirectory}/imported/thumbnails`,
})
/** What was picked the phone still has: these copies go when the user cleans the running cache. */
const pickedPlace = (): Place => ({
  items: `${DirectoryInfo.tempPath}/album`,
  thumbnails: `${DirectoryInfo.tempPath}/album/small`,
})
const placesOf = (files: Files) => [takenPlace(files), pickedPlace()]

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** Names begin with the time, so that they sort by it, and go on with the duration. */
const itemAt = (path: string): AlbumItem => ({ path, duration: Number(nameOf(path).split('_')[1]) })

export async function listAlbum(files: Files, kind: Kind): Promise<AlbumItem[]> {
  const entries = await Promise.all(placesOf(files).map(({ items }) => files.list(`${items}/${kind}`)))
  return entries
    .flat()
    .map(({ path }) => itemAt(path))
    .sort((one, other) => (nameOf(one.path) < nameOf(other.path) ? 1 : -1))
}

export async function thumbnailFor(files: Files, kind: Kind, path: string): Promise<Blob> {
  const place = placesOf(files).find(({ items }) => path.startsWith(`${items}/`))
  const stored = place && `${place.thumbnails}/${nameOf(path)}`
  if (stored && (await files.exists(stored))) return files.read(stored)
  return makeThumbnail(kind, await files.read(path))
}

async function makeThumbnail(kind: Kind, file: Blob): Promise<Blob> {
  const picture = await createImageBitmap(await (kind === 'videos' ? coverOf(file) : screenPicture(file)))
  try {
    return await drawPicture(picture, picture, thumbnailSide, leastSide)
  } finally {
    picture.close()
  }
}

let additions = 0

async function keep(files: Files, kind: Kind, file: Blob, { items, thumbnails }: Place): Promise<AlbumItem> {
  const thumbnail = await makeThumbnail(kind, file)
  const duration = kind === 'videos' ? Math.round((await measureVideo(file)).duration / 1000) : 0
  const order = `${additions++ % 1000}`.padStart(3, '0')
  const name = `${Date.now()}${order}_${duration}_.${await extensionOf(file)}`
  const path = `${items}/${kind}/${name}`
  await files.write(`${thumbnails}/${name}`, thumbnail)
  await files.write(path, file)
  return itemAt(path)
}

/** Keeps a copy of what the user has picked from the phone. Fails for what can't be shown. */
export const addPicked = (files: Files, kind: Kind, file: Blob) => keep(files, kind, file, pickedPlace())

/** Since the app has begun, by the paths at which the camera left them. */
const taken = new Set<string>()

/** Keeps what the camera has just taken. Each open grid tells of it, and it is kept once. */
export async function addTaken(files: Files, kind: Kind, path: string) {
  if (taken.has(path)) return
  taken.add(path)
  await keep(files, kind, await files.read(path), takenPlace(files))
}
