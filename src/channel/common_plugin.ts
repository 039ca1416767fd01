import { double, integer, text, type Field } from '../model/json'
import { methodChannel, shape } from './method_channel'

const call = methodChannel('quorbel/common')

const bytes: Field<Uint8Array<ArrayBuffer>> = {
  absent: () => new Uint8Array(),
  read(value, key) {
    if (value instanceof Uint8Array) return value as Uint8Array<ArrayBuffer>
    throw new TypeError(`${key}: expected bytes`)
  },
  write: value => value,
}

/** Pictures, clips and sounds among the phone's files. Paths are those of private files. */
export const CommonPlugin = {
  /** Gives a copy to the user. Answers where the user will find it; so does the next one. */
  saveImageToGallery: (path: string) => call('saveImageToGallery', text(), { path }),
  saveVideoToGallery: (path: string) => call('saveVideoToGallery', text(), { path }),

  /** The duration is in microseconds. */
  videoInfo: (path: string) =>
    call('videoInfo', shape({ width: integer(), height: integer(), duration: integer(), size: integer() }), {
      path,
    }),

  /** The picture itself, as an encoded file. */
  getImageInfo: (path: string) => call('getImageInfo', shape({ byteArray: bytes }), { path }),
  getImageSize: (path: string) =>
    call('getImageSize', shape({ width: double(), height: double() }), { path }),

  /** The duration is in milliseconds, unlike that of `AudioPlugin.audioInfo`. */
  audioInfo: (path: string) => call('audioInfo', shape({ duration: integer() }), { path }),

  /** The phone in words, for whoever looks into a complaint. */
  deviceInfo: () => call('deviceInfo', text()),
}
