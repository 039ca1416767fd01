import { integer, isMap, JsonRecord, map, onlyIf, text, type JsonMap } from './json'

/** Something the user has collected, with what is needed to show it. */
export class Collection extends JsonRecord {
  objectId = ''
  /** The index of an `ObjectType`. */
  objectType = 0
  object: JsonMap = {}
  /** Where it was collected. */
  source = ''
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Collection>({
    objectId: text(),
    objectType: integer(),
    // One broken object must not cost the page that it comes with.
    object: onlyIf(isMap, map()),
    source: text(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}

export { SimpleCollection } from './marked_object'
