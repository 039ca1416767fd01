import { Chat } from './chat'
import { anything, indexOf, integer, JsonRecord, listOf, record, required, unlessEmpty } from './json'
import { Notification } from './notification'
import { Status } from './status'

/** What a pushed message is about; travels as its index. */
export enum MQTTMessageType {
  UnKnown,
  PushChat,
  RemoveChat,
  PushNotificationRequest,
  LoginExpired,
  PushModifyFriends,
  CheckPushData,
  RemoveNotification,
  PushModifyChatGroup,
  PushNotifications,
  PushUnreadMediaCount,
  RemoveUnreadMediaCount,
  PushUserStatus,
  RemoveUserStatus,
  UserMqttConnected,
  PushNeedDeleteFriendMedia,
  RemoveNeedDeleteFriendMedia,
  NewSessionTopicChats,
  PushTextToSpeechClone,
  PushAutomaticSpeechRecognition,
  PushAiTtsTrainFinished,
  PushUseSpeakerInit,
  PushUseSpeakerSwitch,
  PushSpeakerAvailable,
  PushAIUserSpeakerPrepared,
  PushPlaceholder0,
  PushPlaceholder1,
  PushPlaceholder2,
  PushPlaceholder3,
  PushPlaceholder4,
  PushAIStandInCheckKeyContent,
  PushSetAIStandInSettings,
  PushAIStandInChatAutoReply,
  PushAIStandInSettingMatchResult,
  PushAIStandInFriendlinessResult,
  PushResetAIStandInSettingsDescAudio,
  Placeholder36,
  PushAITtsClone,
  Placeholder38,
  Placeholder39,
  Placeholder40,
  Placeholder41,
  Placeholder42,
  Placeholder43,
  Placeholder44,
  PushThirdPartLoginToken,
  Placeholder46,
  Placeholder47,
  PushFeedback,
  PushGenerateAIActorFace,
  PushAIActorNewChat,
  PushAIActorSessionChatImage,
}

/** The envelope of everything that the server pushes. */
export class MQTTMessage extends JsonRecord {
  type = MQTTMessageType.UnKnown
  data: unknown = undefined

  static override fields = this.table<MQTTMessage>({
    type: required(indexOf<MQTTMessageType>(MQTTMessageType)),
    data: anything(),
  })
}

/** A pushed batch of messages. `startPushTs`, here and elsewhere, is the server's time stamp of the push. */
export class SessionChat extends JsonRecord {
  chats: Chat[] = []
  startPushTs = 0

  static override fields = this.table<SessionChat>({
    chats: unlessEmpty(listOf(record(Chat))),
    startPushTs: required(integer()),
  })
}

export class SessionNotification extends JsonRecord {
  notifications: Notification[] = []
  startPushTs = 0

  static override fields = this.table<SessionNotification>({
    notifications: unlessEmpty(listOf(record(Notification))),
    startPushTs: integer(),
  })
}

export class SessionStatus extends JsonRecord {
  status: Status[] = []
  startPushTs = 0

  static override fields = this.table<SessionStatus>({
    status: unlessEmpty(listOf(record(Status))),
    startPushTs: integer(),
  })
}
