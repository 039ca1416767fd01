import { ChatGroup } from './chat_group'
import { SessionType } from './enum/enums'
import { integer, JsonRecord, optional, text } from './json'
import type { Notification } from './notification'
import { notificationPreview } from './notification_preview'
import { SimpleUser } from './user'

/** A row of the conversation list: a conversation, or the one row that stands for all notifications. */
export class Session extends JsonRecord {
  /** The other person's id, the group's, or that of the notification it shows. */
  sessionId = ''
  /** The index of a `SessionType`. */
  sessionType = 0
  chatUser: SimpleUser | undefined = undefined
  chatGroup: ChatGroup | undefined = undefined
  latestMsg = ''
  /** Who wrote it may have left the group since. */
  latestSenderId = ''
  /** Highlighted before the latest message. */
  tips = ''
  unreadMsgNum = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0
  /** Decides between conversations of the same second. */
  rowId = 0

  static override fields = this.table<Session, 'rowId' | 'latestSenderId'>({
    sessionId: text(),
    sessionType: integer(),
    chatUser: optional(SimpleUser),
    chatGroup: optional(ChatGroup),
    latestMsg: text(),
    tips: text(),
    unreadMsgNum: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  static fromFriend(user: SimpleUser): Session {
    return Session.of({ sessionId: user.id, sessionType: SessionType.User, chatUser: user })
  }

  static fromChatGroup(group: ChatGroup): Session {
    return Session.of({ sessionId: group.id, sessionType: SessionType.Group, chatGroup: group })
  }

  static fromNotification(notification: Notification, unreadMsgNum: number): Session {
    const { id, createdAt } = notification
    return Session.of({
      sessionId: id,
      sessionType: SessionType.Notification,
      latestMsg: notificationPreview(notification),
      unreadMsgNum,
      createdAt,
      updatedAt: createdAt,
    })
  }

  get isChatGroupMember(): boolean {
    return this.chatGroup?.isChatGroupMember ?? false
  }

  /** False once a group is dissolved or the signed-in user has left it. */
  get isChatGroupAlive(): boolean {
    return this.sessionType !== SessionType.Group || this.chatGroup?.state === 1
  }

  /** Takes over somebody's changed profile. */
  updateUser(user: SimpleUser) {
    if (this.chatUser?.id === user.id) this.chatUser = user
    this.chatGroup?.updateUser(user)
  }
}
