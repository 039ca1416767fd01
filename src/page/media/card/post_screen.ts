import type { InlineVideos } from '../inline_videos'

/** What a card needs to know of the screen that it stands on. */
export interface PostScreen {
  /** Ends the ids of voices, videos and buttons: one post may be on several screens at once. */
  readonly sourceTag: string
  readonly isDetail: boolean
  readonly videos: InlineVideos
  readonly isInFront: boolean
}
