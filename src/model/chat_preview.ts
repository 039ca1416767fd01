import type { Chat } from './chat'
import { ChatType, toChatType } from './enum/chat_type'
import { listOf, record } from './json'
import { SimpleUser } from './user'

export const unsupportedMessage = '当前版本不支持查看该消息'
const nothingRecognised = '「未识别到语音内容」'

type Preview = string | ((chat: Chat) => string)

const spoken = ({ audio }: Chat) => audio?.asrContent ?? ''

const nameOf = (chat: Chat, user: SimpleUser | undefined) =>
  user?.isLoginUser ? '你' : user ? chat.displayName(user) : ''
const senderName = (chat: Chat) => nameOf(chat, chat.sender)

/** The person, or people, whom the content of a group event holds. */
const eventUser = (chat: Chat) => nameOf(chat, SimpleUser.fromJson(JSON.parse(chat.content)))
const eventUsers = (chat: Chat) =>
  listOf(record(SimpleUser))
    .read(JSON.parse(chat.content), 'content')
    .map(user => nameOf(chat, user))
    .join('、')

/** Topics and stand-ins name their sender as the rest of the app does, never 你. */
const bySender =
  (deed: string): Preview =>
  ({ sender }) =>
    (sender?.displayName ?? '') + deed

export const mediaAtPreview = ({ isSender }: Chat) => (isSender ? '在动态中提到了TA' : '在动态中提到了你')

function joinedByQRCode(chat: Chat): string {
  const sender = senderName(chat)
  let codeOwner = ''
  try {
    codeOwner = sender && eventUser(chat)
  } catch {
    // The notice may come without the code's owner.
  }
  return codeOwner ? `${sender}通过扫描${codeOwner}生成的二维码加入群聊` : `${sender}通过扫描二维码加入群聊`
}

const previews: Record<ChatType, Preview> = {
  [ChatType.UnKnown]: unsupportedMessage,
  [ChatType.Audio]: chat => `语音:${spoken(chat) || nothingRecognised}`,
  [ChatType.MediaAudio]: chat => (spoken(chat) ? `动态语音评论:${spoken(chat)}` : '动态语音评论'),
  [ChatType.System]: ({ content }) => content,
  [ChatType.MediaAudioChatNotify]: '动态语音评论提醒',
  [ChatType.Text]: ({ content }) => content,
  [ChatType.Image]: '图片',
  [ChatType.Video]: '视频',
  [ChatType.Condition]: '当前状态',
  [ChatType.MediaText]: ({ content }) => `动态文字评论:${content}`,
  [ChatType.MediaLike]: '动态点赞',
  [ChatType.MediaTextChatNotify]: '动态文字评论提醒',
  [ChatType.MediaLikeNotify]: '动态点赞提醒',
  [ChatType.MediaAudioReply]: chat => `动态语音评论回复:${spoken(chat) || nothingRecognised}`,
  [ChatType.MediaTextReply]: ({ content }) => `动态文字评论回复:${content}`,
  [ChatType.MediaAudioLike]: '动态语音点赞提醒',
  [ChatType.MediaChatLike]: '动态评论点赞提醒',
  [ChatType.Withdraw]: '撤回一条消息',
  [ChatType.InviteChatGroupMembers]: chat => `${senderName(chat)}邀请${eventUsers(chat)}加入群聊`,
  [ChatType.SetChatGroupName]: chat => `${senderName(chat)}修改群名为“${chat.content}”`,
  [ChatType.SetChatGroupAnnouncement]: chat => `${senderName(chat)}发布公告:“${chat.content}”`,
  [ChatType.SetChatGroupLeader]: chat => `${senderName(chat)}将群主转让给${eventUser(chat)}`,
  [ChatType.SetChatGroupManagers]: chat => `${senderName(chat)}添加${eventUsers(chat)}为管理员`,
  [ChatType.RemoveChatGroupManagersChatContent]: chat =>
    `${senderName(chat)}取消了${eventUsers(chat)}的管理员角色`,
  [ChatType.JoinChatGroupFromQRCodeChatContent]: joinedByQRCode,
  [ChatType.RemoveChatGroupMember]: chat => `${senderName(chat)}将你移出了群聊`,
  [ChatType.AutoChangeChatGroupLeader]: chat => `群管理权自动转让给${eventUser(chat)}`,
  [ChatType.DissolutionChatGroup]: chat => `${senderName(chat)}解散了群聊`,
  [ChatType.MediaContentLike]: '动态文字点赞提醒',
  [ChatType.MediaAt]: mediaAtPreview,
  [ChatType.MediaChatAt]: '动态评论@提醒',
  [ChatType.StartSessionTopic]: bySender('发起了话题模式'),
  [ChatType.StopSessionTopic]: bySender('关闭了话题模式'),
  [ChatType.SetSessionTopicPublic]: bySender('设置话题为所有人可见'),
  [ChatType.SetSessionTopicNotPublic]: bySender('设置话题为仅群成员可见'),
  [ChatType.AIStandInSessionStart]: bySender('发起了AI分身聊天'),
  [ChatType.AIStandInSessionEnd]: bySender('结束了AI分身聊天'),
}

/** Never fails: one malformed message must not take the whole conversation list with it. */
export function chatPreview(chat: Chat): string {
  const preview = previews[toChatType(chat.chatType)]
  try {
    return typeof preview === 'string' ? preview : preview(chat)
  } catch {
    return unsupportedMessage
  }
}
