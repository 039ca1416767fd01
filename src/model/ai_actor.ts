import { AISpeaker } from './ai_speaker'
import { Audio } from './audio'
import { AIActorChatType, toAIActorChatType } from './enum/named_enums'
import { flag, integer, JsonRecord, optional, readOnly, text } from './json'
import { SimpleUser } from './user'

/** A character with a prompt, a portrait and a voice, with whom people chat. */
export class AIActor extends JsonRecord {
  id = ''
  /** Who created it. */
  userId = ''
  userName = ''
  name = ''
  brief = ''
  systemPrompt = ''
  avatarLarge = ''
  avatarMedium = ''
  avatarThumbnail = ''
  /** The server's to tell. */
  speaker: AISpeaker | undefined = undefined
  /** The spoken opening line. */
  descAudio: Audio | undefined = undefined
  /** "Generated" once the opening line can be played. */
  descAudioState = ''
  isPublic = false
  state = ''

  static override fields = this.table<AIActor>({
    id: text(),
    userId: text(),
    userName: text(),
    name: text(),
    brief: text(),
    systemPrompt: text(),
    avatarLarge: text(),
    avatarMedium: text(),
    avatarThumbnail: text(),
    speaker: readOnly(optional(AISpeaker)),
    descAudio: optional(Audio),
    descAudioState: text(),
    isPublic: flag(),
    state: text(),
  })
}

/** One message of a chat with an actor, from either side. */
export class AIActorChat extends JsonRecord {
  id = ''
  senderId = ''
  content = ''
  imageLarge = ''
  imageMedium = ''
  imageThumbnail = ''
  audio: Audio | undefined = undefined
  /** "Sending", "Generated", "Failed", "Timeout" or none. */
  state = ''
  /** The name of an `AIActorChatType`. */
  chatType = ''
  createdAt = 0

  static override fields = this.table<AIActorChat>({
    id: text(),
    senderId: text(),
    content: text(),
    imageLarge: text(),
    imageMedium: text(),
    imageThumbnail: text(),
    audio: optional(Audio),
    state: text(),
    chatType: text(),
    createdAt: integer(),
  })
}

/** One person's chat with one actor. */
export class AIActorSession extends JsonRecord {
  id = ''
  userId = ''
  actorUser: SimpleUser | undefined = undefined
  actor: AIActor | undefined = undefined

  static override fields = this.table<AIActorSession>({
    id: text(),
    userId: text(),
    actorUser: optional(SimpleUser),
    actor: optional(AIActor),
  })
}

/** The same as an entry of the list of actor chats, with its latest message. */
export class UserAIActorSession extends AIActorSession {
  chat: AIActorChat | undefined = undefined

  static override fields = {
    ...AIActorSession.fields,
    ...this.table<UserAIActorSession, keyof AIActorSession>({ chat: optional(AIActorChat) }),
  }

  /** The entry's one-line preview. */
  getDisplayContent(): string {
    switch (toAIActorChatType(this.chat?.chatType ?? '')) {
      case AIActorChatType.Text:
        return this.chat!.content
      case AIActorChatType.Audio:
        return this.chat!.audio?.asrContent ?? ''
      case AIActorChatType.Image:
        return '图片'
      default:
        return '开启新对话'
    }
  }
}
