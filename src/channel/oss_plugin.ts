import type { Cancel } from '../eventbus/event_bus'
import { account } from '../model/account'
import { flag, integer, map, text, type JsonMap } from '../model/json'
import { nowInSeconds, stopwatch } from '../model/time'
// oxlint-disable-next-line no-restricted-imports -- signing an address needs a read grant, which only the server gives
import { getResourcePermission } from '../net/http_api/sign_in'
import { methodChannel, nothing, shape } from './method_channel'
import { phone } from './phone'

const call = methodChannel('quorbel/oss')

/** How far uploads have come, in percent. */
export const ossEvent = {
  listen: (hear: (event: JsonMap) => void): Cancel =>
    phone().listen('quorbel/oss/oss_event', event => hear(map().read(event, 'storage event'))),
}

export interface VideoInfo {
  /** In microseconds. */
  duration: number
  size: number
  width: number
  height: number
  frameCount: number
}
/** A measured video with the paths of its two files and the names under which they are stored. */
export interface VideoUpload extends VideoInfo {
  videoKey: string
  coverKey: string
  videoPath: string
  coverPath: string
}

/** In seconds. The server's grant is good for longer. */
const grantAge = 1800

let isSameAccount = account.watch()
let sinceGrant = stopwatch()
let renewal: Promise<void> | undefined

/** One user's grant isn't the next one's. */
function forgetGrantOfOthers() {
  if (isSameAccount()) return
  isSameAccount = account.watch()
  renewal = undefined
  OSSPlugin.stsTokenJson = {}
  OSSPlugin.stsTokenFetchTime = 0
}

/**
 * The object storage. Uploads answer whether they arrived; `token` is what the server gave for this upload. Reading
 * needs a grant of the server too, which is asked for here.
 */
export const OSSPlugin = {
  /** The last grant to read, and when it came (in Unix seconds). */
  stsTokenJson: {} as JsonMap,
  stsTokenFetchTime: 0,

  putChatImage: (chatId: string, imagePath: string, objectName: string, token: unknown) =>
    call('putChatImage', flag(), { chatId, objectName, imagePath, tokenJson: token }),
  putChatVideo: (chatId: string, token: unknown, video: VideoUpload) =>
    call('putChatVideo', flag(), { chatId, video, tokenJson: token }),
  /** A post's pictures lie under `albumKey`, in their order. Posts bring no sound file: `audio` is empty. */
  putMedia: (
    albumKey: string,
    audio: JsonMap,
    images: string[],
    token: unknown,
    video: VideoUpload | Record<string, never>,
  ) => call('putMedia', flag(), { video, audio, albumKey, images, tokenJson: token }),
  putSquareBytesImage: (bytes: Uint8Array<ArrayBuffer>, objectName: string, token: unknown) =>
    call('putSquareBytesImage', flag(), { objectName, bytes, tokenJson: token }),
  putObject: (objectName: string, path: string, token: unknown) =>
    call('putObject', flag(), { objectName, path, tokenJson: token }),
  putImage: (imagePath: string, objectName: string, token: unknown) =>
    call('putImage', flag(), { objectName, imagePath, tokenJson: token }),

  cancelPutMedia: () => call('cancelPutMedia', nothing),
  cancelPutObjects: () => call('cancelPutObjects', nothing),

  getImageInfo: (imagePath: string) =>
    call('getImageInfo', shape({ width: integer(), height: integer(), size: integer() }), { imagePath }),
  /** Writes a small version of a picture. */
  getResizedImage: (imagePath: string, outputPath: string) =>
    call('getResizedImage', flag(), { imagePath, outputPath, imageSize: 100 }),
  getVideoInfo: (coverPath: string, videoPath: string): Promise<VideoInfo> =>
    call(
      'getVideoInfo',
      shape({
        duration: integer(),
        size: integer(),
        width: integer(),
        height: integer(),
        frameCount: integer(),
      }),
      { videoPath, coverPath },
    ),
  getVideoCover: (coverPath: string, videoPath: string) =>
    call('getVideoCover', flag(), { videoPath, coverPath }),

  /** By both clocks: the phone's may have been put back, and the server's time isn't always known. */
  isGrantOld: () => Math.max(nowInSeconds() - OSSPlugin.stsTokenFetchTime, sinceGrant() / 1000) > grantAge,

  /** An address under which a stored object can be read for so many seconds. */
  async signUrl(expiredTimeInSeconds: number, objectName: string): Promise<string> {
    forgetGrantOfOthers()
    // A screen full of pictures asks once.
    if (OSSPlugin.isGrantOld()) await (renewal ?? OSSPlugin.renewGrant())
    const tokenJson = OSSPlugin.stsTokenJson
    return call('signUrl', text(), { objectName, expiredTimeInSeconds, tokenJson })
  },

  /** Whoever needs the grant meanwhile waits for this. */
  renewGrant(): Promise<void> {
    const asked = OSSPlugin.getResourcePermission().finally(() => {
      if (renewal === asked) renewal = undefined
    })
    return (renewal = asked)
  },

  /** Renews the grant to read. A refusal changes nothing. */
  async getResourcePermission(): Promise<void> {
    forgetGrantOfOthers()
    const isStillSameAccount = isSameAccount
    const reply = await getResourcePermission()
    if (reply.code !== 0 || !isStillSameAccount()) return
    OSSPlugin.stsTokenJson = reply.token
    OSSPlugin.stsTokenFetchTime = nowInSeconds()
    sinceGrant = stopwatch()
  },
}
