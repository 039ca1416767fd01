import { OSSPlugin, type VideoUpload } from '../../channel/oss_plugin'
import { account } from '../../model/account'
import { OSSPutType } from '../../model/enum/enums'
import { getPublishPermission } from '../../net/http_api/sign_in'

/** What the request that makes use of an upload needs: where the object lies, and the id of its grant. */
export interface Uploaded {
  requestId: string
  key: string
}

/** A grant from the server, then the transfer. Nothing when either failed, or has outlasted the user's sign-in. */
async function withGrant<Sent>(
  types: OSSPutType[],
  send: (basePath: string, token: unknown) => Promise<Sent | false>,
): Promise<(Sent & { requestId: string }) | undefined> {
  const isSameAccount = account.watch()
  const grant = await getPublishPermission({ ossPutTypes: types })
  if (grant.code !== 0) return undefined
  const sent = await send(grant.basePath, grant.token)
  return sent && isSameAccount() ? { ...sent, requestId: grant.requestId } : undefined
}

type Put = (key: string, token: unknown) => Promise<boolean>
const putAs = (type: OSSPutType, name: string, put: Put): Promise<Uploaded | undefined> =>
  withGrant([type], async (basePath, token) => {
    const key = `${basePath}/${name}`
    return (await put(key, token)) && { key }
  })

async function videoUpload(basePath: string, files: VideoFiles): Promise<VideoUpload> {
  const measured = await OSSPlugin.getVideoInfo(files.coverPath, files.videoPath)
  return {
    ...measured,
    ...files,
    videoKey: `${basePath}/video/video.mp4`,
    coverKey: `${basePath}/video/cover`,
  }
}

/** As the server wants to hear of it: its paths are those in the storage. */
const stored = (video: VideoUpload): VideoUpload => ({
  ...video,
  videoPath: video.videoKey,
  coverPath: video.coverKey,
})

export interface VideoFiles {
  videoPath: string
  coverPath: string
}

/** Every way to bring files to the server. Each gives what the following request names them by; nothing on failure. */
export const upload = {
  /** A picture in a file, or one that was made here. */
  picture: (type: OSSPutType, picture: string | Uint8Array<ArrayBuffer>) =>
    putAs(type, 'image', (key, token) =>
      typeof picture === 'string'
        ? OSSPlugin.putImage(picture, key, token)
        : OSSPlugin.putSquareBytesImage(picture, key, token),
    ),

  voice: (type: OSSPutType, path: string) =>
    putAs(type, 'audio/audio', (key, token) => OSSPlugin.putObject(key, path, token)),

  /** Its progress is told under the message's id. */
  chatPicture: (chatId: string, path: string) =>
    putAs(OSSPutType.ChatWithImage, 'image', (key, token) =>
      OSSPlugin.putChatImage(chatId, path, key, token),
    ),

  /** As `chatPicture`. */
  chatVideo: (chatId: string, files: VideoFiles) =>
    withGrant([OSSPutType.ChatWithVideo], async (basePath, token) => {
      const video = await videoUpload(basePath, files)
      return (await OSSPlugin.putChatVideo(chatId, token, video)) && { video: stored(video) }
    }),

  /** The pictures or the video of a post, until `signal` calls it off. Its voice is on the server already. */
  post: (post: { hasVoice: boolean; images: string[]; video?: VideoFiles }, signal?: AbortSignal) => {
    const { hasVoice, images } = post
    const types = [
      ...(hasVoice ? [OSSPutType.MediaWithAudio] : []),
      ...(post.video ? [OSSPutType.MediaWithVideo] : []),
      ...(images.length ? [OSSPutType.MediaWithImages] : []),
    ]
    return withGrant(types, async (basePath, token) => {
      const albumPath = images.length ? `${basePath}/album` : ''
      const video = post.video && (await videoUpload(basePath, post.video))
      if (signal?.aborted) return false
      if (!video && !images.length) return { albumPath, video }
      const cancel = () => void OSSPlugin.cancelPutMedia()
      signal?.addEventListener('abort', cancel)
      const isSent = await OSSPlugin.putMedia(albumPath, {}, images, token, video ?? {}).finally(() =>
        signal?.removeEventListener('abort', cancel),
      )
      return isSent && { albumPath, video: video && stored(video) }
    })
  },
}
