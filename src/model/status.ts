import { Audio } from './audio'
import { integer, JsonRecord, optional, text } from './json'
import { nowInSeconds } from './time'

/** What a person shows for a while: a condition, with a voice if they like. */
export class Status extends JsonRecord {
  id = ''
  userId = ''
  /** The name of the condition in square brackets. */
  condition = ''
  audio: Audio | undefined = undefined
  /** Seconds from `createdAt`. */
  expiration = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Status>({
    id: text(),
    userId: text(),
    condition: text(),
    audio: optional(Audio, ''),
    expiration: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  /** The first second without it. */
  get endsAt(): number {
    return this.createdAt + this.expiration + 1
  }

  get isExpired(): boolean {
    return this.endsAt <= nowInSeconds()
  }
}
