import { integer, JsonRecord, text } from './json'

export class Video extends JsonRecord {
  id = ''
  /** The storage key, or the local path of a video that isn't uploaded yet. */
  videoPath = ''
  /** In microseconds. */
  duration = 0
  size = 0
  width = 0
  height = 0
  frameCount = 0
  coverLargePath = ''
  coverMediumPath = ''
  coverThumbnailPath = ''
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Video>({
    id: text(),
    videoPath: text(),
    duration: integer(),
    size: integer(),
    width: integer(),
    height: integer(),
    frameCount: integer(),
    coverLargePath: text(),
    coverMediumPath: text(),
    coverThumbnailPath: text(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}
