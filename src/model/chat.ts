import { account } from './account'
import { Audio, hasAudioPath } from './audio'
import { ChatGroup } from './chat_group'
import { chatPreview, mediaAtPreview } from './chat_preview'
import { MediaPermissionType, SessionType } from './enum/enums'
import { Image } from './image'
import {
  type Field,
  indexOf,
  integer,
  JsonRecord,
  listOf,
  map,
  memberAt,
  onlyIf,
  optional,
  readKey,
  readValue,
  record,
  required,
  text,
  unlessEmpty,
} from './json'
import { readMentions, splitAtMentions } from './mentions'
import { nowInSeconds } from './time'
import { SimpleUser } from './user'
import { Video } from './video'

/** The storage keys of one picture of a post. */
export interface AlbumPath {
  largePath: string
  mediumPath: string
  thumbnailPath: string
}

/** A picture without its keys keeps its place, by which the others are named. */
const albumPath: Field<AlbumPath> = {
  ...(map() as Field<never>),
  read(value, key) {
    const paths = readValue(value, key, map())
    return {
      largePath: readKey(paths, 'largePath', text()),
      mediumPath: readKey(paths, 'mediumPath', text()),
      thumbnailPath: readKey(paths, 'thumbnailPath', text()),
    }
  },
}

/** A post of the feed. It stands beside `Chat` because each can carry the other. */
export class Media extends JsonRecord {
  id = ''
  user = new SimpleUser()
  content = ''
  /** As in a message. */
  atUsers = ''
  video: Video | undefined = undefined
  audio: Audio | undefined = undefined
  albumPaths: AlbumPath[] = []
  permissionType = MediaPermissionType.UnKnown
  likeUsers: SimpleUser[] = []
  /** The first page of the comments. */
  chats: Chat[] = []
  totalChatCount = 0
  totalLikeCount = 0
  /** Where the next page of comments begins. */
  lastChatScore = ''
  /** Where the next page of users who like the post begins. */
  lastLikeScore = ''
  audioLikeCount = 0
  contentLikeCount = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields: typeof JsonRecord.fields = this.table<Media>({
    id: text(),
    user: required(record(SimpleUser)),
    content: text(),
    atUsers: text(),
    video: optional(Video, ''),
    audio: onlyIf(hasAudioPath, optional(Audio, '')),
    albumPaths: unlessEmpty(listOf(albumPath)),
    permissionType: indexOf(MediaPermissionType),
    likeUsers: unlessEmpty(listOf(record(SimpleUser))),
    get chats(): Field<Chat[]> {
      return unlessEmpty(listOf(record(Chat)))
    },
    totalChatCount: integer(),
    totalLikeCount: integer(),
    lastChatScore: text(),
    lastLikeScore: text(),
    audioLikeCount: integer(),
    contentLikeCount: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  getAtUserMap(): Map<string, string> {
    return readMentions(this.atUsers)
  }

  setLike(user: SimpleUser, isLike: boolean) {
    Object.assign(this, this.likesAfter(user, isLike))
  }

  /** What becomes of its likes. A post that was loaded while this one was on its way may count it already. */
  likesAfter(user: SimpleUser, isLike: boolean): Pick<Media, 'likeUsers' | 'totalLikeCount'> {
    const { likeUsers, totalLikeCount } = this
    const others = likeUsers.filter(({ id }) => id !== user.id)
    const isListed = others.length < likeUsers.length
    const areAllListed = totalLikeCount <= likeUsers.length
    if (isLike) return { likeUsers: [user, ...others], totalLikeCount: totalLikeCount + Number(!isListed) }
    const isCounted = isListed || !areAllListed
    return { likeUsers: others, totalLikeCount: totalLikeCount - Number(isCounted) }
  }
}

/** A message of a conversation, or a comment or like of a post. */
export class Chat extends JsonRecord {
  /** The server's id; while a message is being sent, a temporary one. */
  id = ''
  /** Where it was addressed: the receiver's id, or the group's. */
  sessionId = ''
  /** The index of a `SessionType`. */
  sessionType = 0
  sender: SimpleUser | undefined = undefined
  /** The receiver of a one-to-one message. */
  chatUser: SimpleUser | undefined = undefined
  chatGroup: ChatGroup | undefined = undefined
  /** The index of a `ChatType`. */
  chatType = 0
  audio: Audio | undefined = undefined
  /** The post that a comment, like or mention is about. */
  media: Media | undefined = undefined
  video: Video | undefined = undefined
  image: Image | undefined = undefined
  /** The JSON text of an object from user id to the name after "@"; empty when nobody is mentioned. */
  atUsers = ''
  /** The text; for events of a group or topic, their data as JSON text. */
  content = ''
  likeCount = 0
  /** For how many seconds the server keeps what was uploaded. */
  expiration = 0
  createdAt = 0
  updatedAt = 0
  deletedAt = 0

  static override fields: typeof JsonRecord.fields = this.table<Chat>({
    id: text(),
    sessionId: text(),
    sessionType: integer(),
    sender: unlessEmpty({ ...optional(SimpleUser, ''), absent: () => new SimpleUser() }),
    chatUser: optional(SimpleUser, ''),
    chatGroup: optional(ChatGroup, ''),
    chatType: integer(),
    audio: onlyIf(hasAudioPath, optional(Audio, '')),
    media: optional(Media, ''),
    video: optional(Video, ''),
    image: optional(Image, ''),
    atUsers: text(),
    content: text(),
    likeCount: integer(),
    expiration: integer(),
    createdAt: integer(),
    updatedAt: integer(),
    deletedAt: integer(),
  })

  static getSplitAtStrs = splitAtMentions

  /** The conversation that holds the message, as the signed-in user sees it. */
  getSessionId(): string {
    switch (memberAt<SessionType>(SessionType, this.sessionType)) {
      case SessionType.User:
        return this.isSender ? this.sessionId : (this.sender?.id ?? '')
      case SessionType.Group:
        return this.sessionId
      default:
        return ''
    }
  }

  get isSender(): boolean {
    return this.sender?.isLoginUser ?? false
  }

  /** False for a one-to-one message that isn't between the signed-in user and somebody else. */
  get isValidChatMessage(): boolean {
    if (this.sessionType !== SessionType.User) return true
    const senderId = this.sender?.id ?? ''
    const receiverId = this.chatUser?.id ?? ''
    return senderId !== receiverId && [senderId, receiverId].includes(account.loginUserId)
  }

  /** True once the server has dropped what was uploaded with the message. */
  get isExpired(): boolean {
    return this.createdAt + this.expiration < nowInSeconds()
  }

  getAtUserMap(): Map<string, string> {
    return readMentions(this.atUsers)
  }

  /** What a person is called in this conversation. */
  displayName(user: SimpleUser): string {
    if (this.sessionType !== SessionType.Group) return user.displayName
    return this.chatGroup?.memberDisplayName(user) ?? ''
  }

  /** The message in one line, for the conversation list, notifications and search. */
  get chatContent(): string {
    return chatPreview(this)
  }

  get toMediaAtContent(): string {
    return mediaAtPreview(this)
  }
}
