import { flag, FormatError, integer, isMap, JsonRecord, text } from './json'

/** A friend or group request, an announcement, or the news that a voice is ready. */
export class Notification extends JsonRecord {
  id = ''
  /** The index of a `NotificationType`. */
  notificationType = 0
  /** JSON text whose keys depend on the kind. */
  content = ''
  isRead = false
  isOpen = false
  expiration = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields = this.table<Notification>({
    id: text(),
    notificationType: integer(),
    content: text(),
    isRead: flag(),
    isOpen: flag(),
    expiration: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  setAccepted() {
    const content: unknown = JSON.parse(this.content)
    if (!isMap(content)) throw new FormatError('content: expected an object')
    this.content = JSON.stringify({ ...content, isAccept: true })
  }
}
