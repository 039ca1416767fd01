import { ChatGroup } from './chat_group'
import { NotificationType } from './enum/enums'
import { type Field, flag, isMap, type JsonMap, listOf, map, readKey, record, required, text } from './json'
import type { Notification } from './notification'
import { SimpleUser } from './user'

interface Request {
  isAccept: boolean
  requestUser: SimpleUser
}

export interface FriendRequest extends Request {
  type: NotificationType.FriendRequest
  description: string
}

/** A member's invitation, or somebody's own wish to join. The group is as it was when that was sent. */
export type GroupRequest = Request & { chatGroup: ChatGroup } & (
    | { type: NotificationType.InviteChatGroupMembersRequest; invitees: SimpleUser[] }
    | { type: NotificationType.JoinChatGroupByQRCodeRequest; qrcodeGenerateUser: SimpleUser }
  )

export interface Announcement {
  type: NotificationType.OfficialAnnouncement
  user: SimpleUser
  title: string
  description: string
}

interface SpeakerAvailable {
  type: NotificationType.AISpeakerAvailable
  speakerName: string
}

export type NotificationContent = FriendRequest | GroupRequest | Announcement | SpeakerAvailable

const person = required(record(SimpleUser))

function contentOf(type: NotificationType, json: JsonMap): NotificationContent | undefined {
  const read = <T>(key: string, field: Field<T>) => readKey(json, key, field)
  const request = () => ({ isAccept: read('isAccept', flag()), requestUser: read('requestUser', person) })
  const groupRequest = () => ({ ...request(), chatGroup: read('chatGroup', required(record(ChatGroup))) })
  switch (type) {
    case NotificationType.FriendRequest:
      return { type, ...request(), description: read('description', text()) }
    case NotificationType.InviteChatGroupMembersRequest:
      return { type, ...groupRequest(), invitees: read('invitees', listOf(person)) }
    case NotificationType.JoinChatGroupByQRCodeRequest:
      return { type, ...groupRequest(), qrcodeGenerateUser: read('qrcodeGenerateUser', person) }
    case NotificationType.OfficialAnnouncement:
      return {
        type,
        user: read('user', person),
        title: read('title', text()),
        description: read('description', text()),
      }
    case NotificationType.AISpeakerAvailable:
      return { type, speakerName: readKey(read('speaker', required(map())), 'name', text()) }
    default:
      return undefined
  }
}

/** What a notification says. Never fails: it gives nothing for a kind that isn't shown, and for what can't be read. */
export function readContent({ notificationType, content }: Notification): NotificationContent | undefined {
  try {
    const json: unknown = JSON.parse(content)
    return isMap(json) ? contentOf(notificationType, json) : undefined
  } catch {
    return undefined
  }
}
