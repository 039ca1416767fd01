import type { Audio } from '../../model/audio'
import type { Chat } from '../../model/chat'
import type { Image } from '../../model/image'
import { clamp } from '../../model/numbers'
import type { Video } from '../../model/video'

/** A picture or a video of a strip. */
export interface StripMedia {
  key: string
  image?: Pick<Image, 'largePath' | 'thumbnailPath'> & Partial<Pick<Image, 'width' | 'height'>>
  video?: Video
  /** The server no longer has it; the phone still may. */
  isExpired?: boolean
  /** It could not be sent. */
  isFailed?: boolean
}

interface Item {
  /** Unique in its group, and the same when the group is built anew. */
  key: string
  /** Further silence before it, in milliseconds. */
  leadIn?: number
}

export type VoiceItem = Item & {
  type: 'voice'
  audio: Audio
  /** The stored message that it is the voice of. */
  chat?: Chat
}
export type TextItem = Item & { type: 'text'; text: string }
export type MediaItem = Item & { type: 'media'; medias: StripMedia[] }
export type PlayItem = VoiceItem | TextItem | MediaItem

/** What a player shows at one time: its items in the order of playing, at most one of them a strip. */
export interface PlayGroup {
  items: PlayItem[]
}

/** How far something has been played: which of its parts, and how much of that, from 0 to 1. */
export interface Place {
  index: number
  progress: number
}

/** Where a part lies along its list, in units. */
export interface Extent {
  start: number
  length: number
}

/** How much of a part lies before the play head, from 0 to 1. */
export const progressAt = ({ start, length }: Extent, offset: number) =>
  clamp((offset - start) / (length || 1), 0, 1)

/** The place of a strip that is under the play head. A gap belongs to the end of the part before it. */
export function placeAt(extents: Extent[], offset: number): Place {
  const found = extents.findLastIndex(({ start }) => start <= offset)
  const index = Math.max(0, found)
  return { index, progress: progressAt(extents[index]!, offset) }
}

/** How many code units of a text lie before that progress. What division has rounded doesn't count. */
export const spokenLength = (text: string, progress: number) =>
  Math.max(0, Math.ceil(text.length * progress - 1e-9))
