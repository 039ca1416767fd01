// Enumerations that travel and are stored as their index. Gaps are wire values that this client never sends.

export enum SessionType {
  UnKnown,
  /** One-to-one: the session id is the other person's id. */
  User,
  /** The session id is the group's id. */
  Group,
  /** The one row of notifications in the conversation list. */
  Notification,
}

export enum NotificationType {
  UnKnown,
  FriendRequest,
  InviteChatGroupMembersRequest,
  JoinChatGroupByQRCodeRequest,
  ModifyFriends,
  ModifyChatGroups,
  OfficialAnnouncement,
  AISpeakerAvailable,
}

/** What is liked, collected or complained about. */
export enum ObjectType {
  UnKnown,
  Media,
  MediaChat,
  Chat,
  MediaAudio,
  User,
  ChatGroup,
  MediaVideo,
  MediaAlbum,
  MediaContent,
  AISpeaker,
}

/** Who may see a post. */
export enum MediaPermissionType {
  UnKnown,
  PublicReadable,
  FriendsReadable,
  SelfReadable,
  SomeFriendsReadable,
  SomeFriendsUnReadable,
}

/** How a stored person relates to the signed-in user. */
export enum RelationType {
  UnKnown,
  LoginUser,
  Friend,
  Stranger,
}

export enum AISpeakerType {
  UnKnown,
  Official,
  User,
  Speed,
}

/** How a voice that is being sent was made. */
export enum AudioType {
  UnKnown,
  Raw,
  AIClone,
  AICommon,
}

export enum CollectionType {
  All = 1,
  Media = 2,
  Chat = 3,
  Audio = 4,
  Image = 6,
  User = 7,
}

export const collectionTypeLabels: Record<CollectionType, string> = {
  [CollectionType.All]: '全部',
  [CollectionType.Media]: '动态',
  [CollectionType.Chat]: '聊天记录',
  [CollectionType.Audio]: '语音',
  [CollectionType.Image]: '图片',
  [CollectionType.User]: '用户',
}

export enum ComplaintType {
  Other = 1,
  Fake = 2,
  Rumor = 3,
  Gamble = 5,
  Groupie = 7,
}

export const complaintTypeLabels: Record<ComplaintType, string> = {
  [ComplaintType.Other]: '其它',
  [ComplaintType.Fake]: '欺诈内容',
  [ComplaintType.Rumor]: '传播谣言',
  [ComplaintType.Gamble]: '赌博',
  [ComplaintType.Groupie]: '无底线追星',
}

/** What an upload grant is for. */
export enum OSSPutType {
  MediaWithAudio = 1,
  MediaWithVideo = 2,
  MediaWithImages = 3,
  ChatWithAudio = 4,
  ChatWithVideo = 5,
  ChatWithImage = 6,
  MediaChatWithAudio = 7,
  UserAvatar = 8,
  UserStatusWithAudio = 9,
  UserCover = 10,
  AISpeakerTrainJobAudio = 11,
  AISpeakerAvatar = 24,
  AIActorAvatar = 27,
  AIActorChatImage = 28,
}

/** The two tabs of recording samples. */
export enum AISpeakerSampleType {
  Correct = 1,
  Error = 2,
}

export const aiSpeakerSampleTypeLabels: Record<AISpeakerSampleType, string> = {
  [AISpeakerSampleType.Correct]: '正确样例',
  [AISpeakerSampleType.Error]: '错误样例',
}
