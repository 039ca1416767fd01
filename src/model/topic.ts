import { integer, JsonRecord, optional, text } from './json'
import { SimpleUser } from './user'

/** A voice topic opened inside a conversation. */
export class Topic extends JsonRecord {
  id = ''
  /** A group's id; in a one-to-one conversation this and `targetUserId` hold the two people, in either order. */
  sessionId = ''
  targetUserId = ''
  /** The index of a `SessionType`. */
  sessionType = 0
  isPublic = 0
  /** Who last set `isPublic`. */
  setIsPublicUserId = ''
  startUser: SimpleUser | undefined = undefined
  endUser: SimpleUser | undefined = undefined
  isOver = 0
  /** In seconds. */
  duration = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Topic>({
    id: text(),
    sessionId: text(),
    targetUserId: text(),
    sessionType: integer(),
    isPublic: integer(),
    setIsPublicUserId: text(),
    startUser: optional(SimpleUser),
    endUser: optional(SimpleUser),
    isOver: integer(),
    duration: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}
