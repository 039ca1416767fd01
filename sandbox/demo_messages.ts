import { ChatType } from '../src/model/enum/chat_type'
import type { Tools } from './api'
import { clipDuration, clipFrameCount, clips, pictureShapes, pictures, recordings } from './assets'
import { messageFolder, picturePaths } from './attachments'
import type { Draft } from './messages'
import { pictureSizes } from './storage'

/** One of the sandbox's own files, by its name. */
export type Asset =
  | { voice: keyof typeof recordings }
  | { picture: keyof typeof pictures }
  | { clip: keyof typeof clips }

/** Stores the files of the post or message `objectId` where a phone would have, and gives their records. */
export function assetsOf(
  { world, storage, now }: Tools,
  ownerId: string,
  objectId: string,
  folderOf = messageFolder,
) {
  const put = (name: string, bytes: Uint8Array, type: string) => {
    const key = `${folderOf(ownerId, objectId)}/${name}`
    storage.put(key, bytes, type)
    return key
  }
  return {
    voice(name: keyof typeof recordings) {
      const { bytes, duration, text } = recordings[name]
      const audioPath = put('audio/audio', bytes, 'audio/ogg')
      return { id: world.newId(), audioPath, duration, size: bytes.length, asrContent: text, createdAt: now }
    },
    picture: (name: keyof typeof pictures, path: string) =>
      picturePaths(put(path, pictures[name], 'image/jpeg')),
    clip(name: keyof typeof clips) {
      const { bytes, cover, width, height } = clips[name]
      const { large, medium, thumbnail } = pictureSizes(put('video/cover', cover, 'image/jpeg'))
      return {
        id: world.newId(),
        videoPath: put('video/video.mp4', bytes, 'video/mp4'),
        duration: clipDuration,
        frameCount: clipFrameCount,
        size: bytes.length,
        width,
        height,
        coverLargePath: large,
        coverMediumPath: medium,
        coverThumbnailPath: thumbnail,
        createdAt: now,
      }
    },
  }
}

/** What a message holds that sends an asset. */
export function assetMessage(
  tools: Tools,
  senderId: string,
  asset: Asset,
): Omit<Draft, 'sessionId' | 'sessionType'> {
  const id = tools.world.newId()
  const assets = assetsOf(tools, senderId, id)
  if ('voice' in asset) return { id, senderId, chatType: ChatType.Audio, audio: assets.voice(asset.voice) }
  if ('clip' in asset)
    return { id, senderId, chatType: ChatType.Video, video: { ...assets.clip(asset.clip), id } }
  const name = asset.picture
  const facts = { id, ...pictureShapes[name], size: pictures[name].length, createdAt: tools.now }
  return {
    id,
    senderId,
    chatType: ChatType.Image,
    image: { ...facts, ...assets.picture(name, 'image/image') },
  }
}
