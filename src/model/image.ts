import { integer, JsonRecord, text } from './json'

export class Image extends JsonRecord {
  id = ''
  largePath = ''
  mediumPath = ''
  thumbnailPath = ''
  size = 0
  width = 0
  height = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Image>({
    id: text(),
    largePath: text(),
    mediumPath: text(),
    thumbnailPath: text(),
    width: integer(),
    height: integer(),
    size: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}
