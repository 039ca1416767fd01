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

/** The kinds of message that hold a voice: plain ones, and comments on a post. */
export const voiceChatTypes = [ChatType.Audio, ChatType.MediaAudio, ChatType.MediaAudioReply]

export const toChatType = (index: number) => memberAt<ChatType>(ChatType, index)
