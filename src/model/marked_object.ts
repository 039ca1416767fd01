import { ObjectType } from './enum/enums'
import { indexOf, integer, JsonRecord, text } from './json'

/** What the user's lists of likes and collections remember of an object. */
abstract class MarkedObject extends JsonRecord {
  objectType = ObjectType.UnKnown
  objectId = ''
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<MarkedObject>({
    objectType: indexOf(ObjectType),
    objectId: text(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}

export class SimpleLike extends MarkedObject {}
export class SimpleCollection extends MarkedObject {}
