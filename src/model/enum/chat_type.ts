import { memberAt } from '../json'

/** The kind of a message; travels and is stored as its index. */
export enum ChatType {
  /** Also every kind that this client doesn't know yet. */
  UnKnown,
  Audio,
  MediaAudio,
  System,
  MediaAudioChatNotify,
  Text,
  Image,
  Video,
  /** A status of the sender. */
  Condition,
  MediaText,
  MediaLike,
  MediaTextChatNotify,
  MediaLikeNotify,
  MediaAudioReply,
  MediaTextReply,
  MediaAudioLike,
  MediaChatLike,
  Withdraw,
  InviteChatGroupMembers,
  SetChatGroupName,
  SetChatGroupAnnouncement,
  SetChatGroupLeader,
  SetChatGroupManagers,
  RemoveChatGroupManagersChatContent,
  JoinChatGroupFromQRCodeChatContent,
  RemoveChatGroupMember,
  AutoChangeChatGroupLeader,
  DissolutionChatGroup,
  MediaContentLike,
  MediaAt,
  MediaChatAt,
  StartSessionTopic,
  StopSessionTopic,
  SetSessionTopicPublic,
  SetSessionTopicNotPublic,
  AIStandInSessionStart,
  AIStandInSessionEnd,
}

export const toChatType = (index: number) => memberAt<ChatType>(ChatType, index)

type Matter = 'voice' | 'text' | 'image' | 'video'

interface ChatTraits {
  /** What the message itself holds; the others tell of something. */
  holds?: Matter
  /** Somebody said it in the conversation, … */
  isMessage?: boolean
  /** … or under a post, */
  isComment?: boolean
  /** there in answer to another comment. */
  isReply?: boolean
  /** It counts among the messages of the member who sent it. */
  isOfMember?: boolean
}

const message = (holds?: Matter): ChatTraits => ({ holds, isMessage: true, isOfMember: true })
const comment = (holds: Matter): ChatTraits => ({ holds, isComment: true, isOfMember: true })
const reply = (holds: Matter): ChatTraits => ({ ...comment(holds), isReply: true })
const reaction: ChatTraits = { isOfMember: true }
const notice: ChatTraits = {}

/** What each kind is, for all that sort messages: how a kind looks stands in `chat_kinds.ts`. */
const chatTraits: Record<ChatType, ChatTraits> = {
  [ChatType.UnKnown]: notice,
  [ChatType.Audio]: message('voice'),
  [ChatType.MediaAudio]: comment('voice'),
  [ChatType.System]: notice,
  [ChatType.MediaAudioChatNotify]: reaction,
  [ChatType.Text]: message('text'),
  [ChatType.Image]: message('image'),
  [ChatType.Video]: message('video'),
  [ChatType.Condition]: message(),
  [ChatType.MediaText]: comment('text'),
  [ChatType.MediaLike]: reaction,
  [ChatType.MediaTextChatNotify]: reaction,
  [ChatType.MediaLikeNotify]: reaction,
  [ChatType.MediaAudioReply]: reply('voice'),
  [ChatType.MediaTextReply]: reply('text'),
  [ChatType.MediaAudioLike]: reaction,
  [ChatType.MediaChatLike]: reaction,
  [ChatType.Withdraw]: message(),
  [ChatType.InviteChatGroupMembers]: notice,
  [ChatType.SetChatGroupName]: notice,
  [ChatType.SetChatGroupAnnouncement]: notice,
  [ChatType.SetChatGroupLeader]: notice,
  [ChatType.SetChatGroupManagers]: notice,
  [ChatType.RemoveChatGroupManagersChatContent]: notice,
  [ChatType.JoinChatGroupFromQRCodeChatContent]: notice,
  [ChatType.RemoveChatGroupMember]: notice,
  [ChatType.AutoChangeChatGroupLeader]: notice,
  [ChatType.DissolutionChatGroup]: notice,
  [ChatType.MediaContentLike]: notice,
  [ChatType.MediaAt]: notice,
  [ChatType.MediaChatAt]: notice,
  [ChatType.StartSessionTopic]: notice,
  [ChatType.StopSessionTopic]: notice,
  [ChatType.SetSessionTopicPublic]: notice,
  [ChatType.SetSessionTopicNotPublic]: notice,
  [ChatType.AIStandInSessionStart]: notice,
  [ChatType.AIStandInSessionEnd]: notice,
}

export const chatTraitsOf = ({ chatType }: { chatType: number }) => chatTraits[toChatType(chatType)]

export const allChatTypes = Object.values(ChatType).filter(type => typeof type === 'number')

export const chatTypesThat = (match: (traits: ChatTraits) => boolean) =>
  allChatTypes.filter(type => match(chatTraits[type]))

export const voiceChatTypes = chatTypesThat(({ holds }) => holds === 'voice')
