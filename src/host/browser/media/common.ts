import type { Host } from '.'
import { pictureSize, screenPicture } from '../../../utils/screen_picture'
import { giveToUser } from './give_to_user'
import { durationOf } from './sounds'
import { measureVideo } from './videos'

type File = { path: string }

export function open({ files }: Host) {
  const save = async ({ path }: File) => giveToUser(await files.read(path))
  return {
    saveImageToGallery: save,
    saveVideoToGallery: save,
    videoInfo: async ({ path }: File) => measureVideo(await files.read(path)),
    getImageInfo: async ({ path }: File) => ({
      byteArray: new Uint8Array(await (await screenPicture(await files.read(path))).arrayBuffer()),
    }),
    getImageSize: async ({ path }: File) => pictureSize(await files.read(path)),
    audioInfo: async ({ path }: File) => ({
      duration: Math.round((await durationOf(await files.read(path))) / 1000),
    }),
    deviceInfo: () => {
      const { width, height } = screen
      return `${navigator.userAgent}; ${width}×${height}×${devicePixelRatio}; ${navigator.language}`
    },
  }
}
