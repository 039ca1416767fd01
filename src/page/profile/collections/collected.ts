import { Audio } from '../../../model/audio'
import type { Collection } from '../../../model/collection'
import { ObjectType } from '../../../model/enum/enums'
import { Image } from '../../../model/image'
import { FormatError, type JsonMap, readKey, text } from '../../../model/json'
import { User } from '../../../model/user'
import { Video } from '../../../model/video'

/** What a row shows of a collected object. */
export type Collected =
  | { kind: 'postCover'; mediaId: string; cover: string }
  | { kind: 'postVoice'; mediaId: string; audio: Audio }
  | { kind: 'postText'; mediaId: string; text: string }
  | { kind: 'voice'; audio: Audio }
  | { kind: 'video'; video: Video }
  | { kind: 'picture'; image: Image }
  | { kind: 'chatText' | 'text'; text: string }
  | { kind: 'user'; user: User }
  | { kind: 'unknown' }

type Reader = (object: JsonMap) => Collected

const textAt = (object: JsonMap, key: string) => readKey(object, key, text())
const post = (object: JsonMap) => ({ mediaId: textAt(object, 'mediaId') })

const audio: Reader = object => ({ kind: 'voice', audio: Audio.fromJson(object.audio) })
const video: Reader = object => ({ kind: 'video', video: Video.fromJson(object.video) })
const image: Reader = object => ({ kind: 'picture', image: Image.fromJson(object.image) })
const content: Reader = object => ({ kind: 'chatText', text: textAt(object, 'content') })

/** For each type, the keys by which an object can be shown: the first that it has decides. */
const readers: Partial<Record<number, Record<string, Reader>>> = {
  [ObjectType.Media]: {
    cover: object => ({ kind: 'postCover', ...post(object), cover: textAt(object, 'cover') }),
    audio: object => ({ kind: 'postVoice', ...post(object), audio: Audio.fromJson(object.audio) }),
    content: object => ({ kind: 'postText', ...post(object), text: textAt(object, 'content') }),
  },
  [ObjectType.MediaChat]: { audio, content },
  [ObjectType.Chat]: { video, audio, image, content },
  [ObjectType.MediaAudio]: { audio },
  [ObjectType.User]: { user: object => ({ kind: 'user', user: User.fromJson(object.user) }) },
  [ObjectType.MediaVideo]: { video },
  [ObjectType.MediaAlbum]: { image },
  [ObjectType.MediaContent]: { content: object => ({ kind: 'text', text: textAt(object, 'content') }) },
}

/** An object that can't be read is of no known kind: it still gets its row, so that it can be removed. */
export function readCollected({ objectType, object }: Collection): Collected {
  const [, read] = Object.entries(readers[objectType] ?? {}).find(([key]) => object[key]) ?? []
  try {
    return read?.(object) ?? { kind: 'unknown' }
  } catch (error) {
    if (error instanceof FormatError) return { kind: 'unknown' }
    throw error
  }
}
