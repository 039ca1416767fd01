import { integer, JsonRecord, listOf, unlessEmpty, text } from './json'

/** A named set of friends in the signed-in user's friend list. */
export class Group extends JsonRecord {
  id = ''
  name = ''
  memberIds: string[] = []
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Group>({
    id: text(),
    name: text(),
    memberIds: unlessEmpty(listOf(text())),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })
}
