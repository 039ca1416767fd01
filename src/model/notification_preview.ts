import { ChatGroup } from './chat_group'
import { unsupportedMessage } from './chat_preview'
import { NotificationType } from './enum/enums'
import { FormatError, isMap, type JsonMap, listOf, memberAt, readKey, record, text } from './json'
import type { Notification } from './notification'
import { SimpleUser } from './user'

function userAt(content: JsonMap, key: string): SimpleUser {
  return SimpleUser.fromJson(content[key])
}

const mention = (user: SimpleUser) => (user.isLoginUser ? '你' : `@${user.displayName}`)
const groupName = (content: JsonMap) => ChatGroup.fromJson(content.chatGroup).displayName

const previews: Partial<Record<NotificationType, (content: JsonMap) => string>> = {
  [NotificationType.FriendRequest]: content =>
    `@${userAt(content, 'requestUser').displayName}申请添加你为好友`,
  [NotificationType.InviteChatGroupMembersRequest]: content => {
    const invitees = readKey(content, 'invitees', listOf(record(SimpleUser)))
    return `${mention(userAt(content, 'requestUser'))}邀请${invitees.map(mention).join('、')}加入群聊“${groupName(content)}”`
  },
  [NotificationType.JoinChatGroupByQRCodeRequest]: content =>
    `${mention(userAt(content, 'requestUser'))}通过扫描${mention(userAt(content, 'qrcodeGenerateUser'))}生成的二维码申请加入群聊“${groupName(content)}”`,
  [NotificationType.OfficialAnnouncement]: content =>
    `${readKey(content, 'title', text())}:${readKey(content, 'description', text())}`,
  [NotificationType.AISpeakerAvailable]: ({ speaker }) => {
    if (!isMap(speaker)) throw new FormatError('speaker: expected an object')
    return `AI语音机器人:${readKey(speaker, 'name', text())}生成好啦`
  },
}

/** Never fails: a notification that can't be read shows as one that this version doesn't know. */
export function notificationPreview({ notificationType, content }: Notification): string {
  const preview = previews[memberAt<NotificationType>(NotificationType, notificationType)]
  try {
    const data: unknown = preview && JSON.parse(content)
    return preview && isMap(data) ? preview(data) : unsupportedMessage
  } catch {
    return unsupportedMessage
  }
}
