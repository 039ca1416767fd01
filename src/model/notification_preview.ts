import { unsupportedMessage } from './chat_preview'
import { NotificationType } from './enum/enums'
import type { Notification } from './notification'
import { readContent } from './notification_content'
import type { SimpleUser } from './user'

const mention = (user: SimpleUser) => (user.isLoginUser ? '你' : `@${user.displayName}`)

/** Never fails: a notification that can't be read shows as one that this version doesn't know. */
export function notificationPreview(notification: Notification): string {
  const content = readContent(notification)
  switch (content?.type) {
    case NotificationType.FriendRequest:
      return `@${content.requestUser.displayName}申请添加你为好友`
    case NotificationType.InviteChatGroupMembersRequest:
      return `${mention(content.requestUser)}邀请${content.invitees.map(mention).join('、')}加入群聊“${content.chatGroup.displayName}”`
    case NotificationType.JoinChatGroupByQRCodeRequest:
      return `${mention(content.requestUser)}通过扫描${mention(content.qrcodeGenerateUser)}生成的二维码申请加入群聊“${content.chatGroup.displayName}”`
    case NotificationType.OfficialAnnouncement:
      return `${content.title}:${content.description}`
    case NotificationType.AISpeakerAvailable:
      return `AI语音机器人:${content.speakerName}生成好啦`
    default:
      return unsupportedMessage
  }
}
