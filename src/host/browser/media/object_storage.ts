import type { Host } from '.'
import type { VideoUpload } from '../../../channel/oss_plugin'
import { deadline, longestStandstill } from '../../../utils/deadline'
import { pause } from '../../../utils/pause'
import { pictureSize } from '../../../utils/screen_picture'
import { signedObjectUrl, type ObjectToken } from '../../../utils/object_signature'
import { serverNowInSeconds } from '../../../utils/server_clock'
import { extensionOf } from '../../../utils/file_type'
import { withoutPlace } from './photo_place'
import { redrawn, thumbnail } from './pictures'
import { videoWithoutPlace } from './video_place'
import { countFrames, coverOf, measureVideo } from './videos'

/** In seconds: an upload has to begin, not to end, within it. */
const uploadValidity = 3600
/** In seconds. */
const addressAge = 1800
/**
 * In milliseconds, after which an upload is sent again. Who leaves his Wi-Fi has no network for a moment, and the browser
 * ends whatever is under way.
 */
const retries = [1500, 4000]
/**
 * In bytes: what the phone has taken to send. The browser counts it as sent, and hears nothing of it until the server
 * has the whole file.
 */
const unseen = 512 * 1024
/** In bytes a millisecond, with one bar of reception. */
const slowestPace = 10
/** In pixels. */
const longestPhotoSide = 2048
/** In pixels: a phone's width, so that a long screenshot can be read. */
const leastPhotoSide = 1080

interface Item {
  key: string
  content: Blob
}

/** Called with the percentage of all bytes that have left the phone. */
type Report = (progress: number) => void

const expiry = (seconds: number) => serverNowInSeconds() + seconds
/** The browser keeps what it has fetched by its address, which therefore has to stay the same for a while. */
const readExpiry = (seconds: number) => Math.ceil(expiry(seconds) / addressAge) * addressAge

/** Uploads that can be broken off together. */
class Transfers {
  #abort = new AbortController()

  cancel() {
    this.#abort.abort()
    this.#abort = new AbortController()
  }

  /** Answers whether everything has arrived. What is still being prepared can be broken off, too. */
  async put(
    token: ObjectToken,
    prepared: Item[] | Promise<Item[]>,
    report: Report = () => {},
  ): Promise<boolean> {
    const { signal } = this.#abort
    const items = await prepared
    if (signal.aborted) return false
    const total = items.reduce((sum, { content }) => sum + content.size, 0)
    let done = 0
    report(0)
    for (const { key, content } of items) {
      const onProgress = (sent: number) => report(Math.floor(((done + sent) / total) * 100))
      const url = signedObjectUrl(token, key, expiry(uploadValidity))
      let outcome = await send(url, content, signal, onProgress)
      for (const wait of retries) {
        if (outcome !== 'cut off') break
        await pause(wait)
        outcome = await send(url, content, signal, onProgress)
      }
      if (outcome !== 'arrived') return false
      done += content.size
    }
    report(100)
    return true
  }
}

/**
 * What the network has cut off can be sent again: the same object under the same name does no harm. `fetch` doesn't tell
 * how much of a body has been sent.
 */
function send(url: string, content: Blob, signal: AbortSignal, onProgress: (sent: number) => void) {
  return new Promise<'arrived' | 'failed' | 'cut off'>(resolve => {
    if (signal.aborted) return resolve('failed')
    let isCutOff = false
    const request = new XMLHttpRequest()
    request.open('PUT', url)
    const cancel = () => request.abort()
    signal.addEventListener('abort', cancel)
    let standstill = deadline(longestStandstill, cancel)
    request.upload.onprogress = ({ loaded }) => {
      standstill.cancel()
      standstill = deadline(longestStandstill + Math.min(loaded, unseen) / slowestPace, cancel)
      onProgress(loaded)
    }
    request.onerror = () => (isCutOff = true)
    request.onloadend = () => {
      standstill.cancel()
      signal.removeEventListener('abort', cancel)
      resolve(isCutOff ? 'cut off' : request.status === 200 ? 'arrived' : 'failed')
    }
    request.send(content)
  })
}

interface ToObject {
  objectName: string
  tokenJson: ObjectToken
}

interface Post {
  video: VideoUpload
  albumKey: string
  images: string[]
  tokenJson: ObjectToken
}

export function open({ files, emit }: Host) {
  const objects = new Transfers()
  const posts = new Transfers()
  const others = new Transfers()

  const videoItem = async ({ videoKey, videoPath }: VideoUpload): Promise<Item> => ({
    key: videoKey,
    content: await videoWithoutPlace(await files.read(videoPath)),
  })
  /** A camera's file may tell where it was taken, which is not for the public, nor for an AI. */
  const photoItem = async (key: string, path: string): Promise<Item> => ({
    key,
    content: await redrawn(await files.read(path), longestPhotoSide, leastPhotoSide),
  })
  /** A GIF would stand still if it were drawn anew, and no camera writes one. */
  async function albumItem(key: string, path: string): Promise<Item> {
    const file = await files.read(path)
    return (await extensionOf(file)) === 'gif' ? { key, content: file } : photoItem(key, path)
  }
  async function postItems({ video, albumKey, images }: Post): Promise<Item[]> {
    const items = video.videoKey
      ? [await photoItem(video.coverKey, video.coverPath), await videoItem(video)]
      : []
    // One at a time: a decoded photo is large.
    for (const [index, path] of images.entries()) items.push(await albumItem(`${albumKey}/${index}`, path))
    return items
  }
  const reporter =
    (type: string, chatId?: string): Report =>
    progress =>
      emit('quorbel/oss/oss_event', { type, ...(chatId && { chatId }), progress })

  return {
    async putChatImage(image: ToObject & { chatId: string; imagePath: string }) {
      const content = await withoutPlace(await files.read(image.imagePath))
      const items = [{ key: image.objectName, content }]
      return others.put(image.tokenJson, items, reporter('imageUpload', image.chatId))
    },
    async putChatVideo({
      chatId,
      video,
      tokenJson,
    }: {
      chatId: string
      video: VideoUpload
      tokenJson: ObjectToken
    }) {
      // Sent as it is but for its place, so that there is nothing to wait for.
      reporter('videoProcess', chatId)(100)
      const cover = { key: video.coverKey, content: await files.read(video.coverPath) }
      return others.put(tokenJson, [cover, await videoItem(video)], reporter('videoUpload', chatId))
    },
    putMedia: (post: Post) => posts.put(post.tokenJson, postItems(post), reporter('mediaUpload')),
    putSquareBytesImage: ({ objectName, bytes, tokenJson }: ToObject & { bytes: Uint8Array<ArrayBuffer> }) =>
      others.put(tokenJson, [{ key: objectName, content: new Blob([bytes]) }]),
    putObject: async ({ objectName, path, tokenJson }: ToObject & { path: string }) =>
      objects.put(tokenJson, [{ key: objectName, content: await files.read(path) }]),
    async putImage({ objectName, imagePath, tokenJson }: ToObject & { imagePath: string }) {
      const item = await photoItem(objectName, imagePath).catch(() => undefined)
      return item ? others.put(tokenJson, [item]) : false
    },
    cancelPutMedia: () => posts.cancel(),
    cancelPutObjects: () => objects.cancel(),

    async getImageInfo({ imagePath }: { imagePath: string }) {
      const file = await files.read(imagePath)
      return { ...(await pictureSize(file)), size: file.size }
    },
    async getResizedImage(picture: { imagePath: string; outputPath: string; imageSize: number }) {
      const small = await thumbnail(await files.read(picture.imagePath), picture.imageSize)
      await files.write(picture.outputPath, small)
      return true
    },
    async getVideoInfo({ videoPath }: { videoPath: string }) {
      const file = await files.read(videoPath)
      const measured = await measureVideo(file)
      return { ...measured, frameCount: await countFrames(file, measured.duration) }
    },
    async getVideoCover({ videoPath, coverPath }: { videoPath: string; coverPath: string }) {
      await files.write(coverPath, await coverOf(await files.read(videoPath)))
      return true
    },

    signUrl(object: { objectName: string; expiredTimeInSeconds: number; tokenJson: Partial<ObjectToken> }) {
      const { url, id, secret } = object.tokenJson
      if (!url || !id || !secret) throw new Error('The server has given no leave to read')
      return signedObjectUrl({ url, id, secret }, object.objectName, readExpiry(object.expiredTimeInSeconds))
    },
  }
}
