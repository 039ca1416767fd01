import type { NotificationType } from '../src/model/enum/enums'
import { Notification } from '../src/model/notification'
import type { MQTTMessageType } from '../src/model/push_message'
import { toText } from './envelope'
import type { Tools } from './api'

/** How long a request can be accepted. */
const expiration = 30 * 24 * 3600

/** Pushes a notification, whose `content` has the keys of its kind; gives its id. */
export function notify(
  { world, now, push }: Tools,
  to: string | Iterable<string>,
  type: MQTTMessageType,
  notificationType: NotificationType,
  content: object,
): string {
  const id = world.newId()
  const times = { createdAt: now, updatedAt: now, expiration }
  push(to, type, {
    notifications: [Notification.of({ id, notificationType, content: toText(content), ...times })],
  })
  return id
}
