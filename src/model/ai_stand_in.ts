import { Audio } from './audio'
import { flag, integer, JsonRecord, listOf, map, mapOf, optional, record, text, unlessEmpty } from './json'
import type { JsonMap } from './json'

/** One question of the questionnaire from which a stand-in is built. */
export class AIStandInSettingQuestion extends JsonRecord {
  /** The name under which the answers are kept and shown. */
  key = ''
  question = ''
  option: string[] = []
  /** The most answers that may be chosen. */
  maxNum = 0
  /** An answer of one's own may be typed. */
  manualInput = false
  forceInput = false

  static override fields = this.table<AIStandInSettingQuestion>({
    key: text(),
    question: text(),
    option: listOf(text()),
    maxNum: integer(),
    manualInput: flag(),
    forceInput: flag(),
  })
}

/** A portrait in its sizes, as object keys. */
export class AIStandInImage extends JsonRecord {
  path = ''
  large = ''
  thumbnail = ''

  static override fields = this.table<AIStandInImage>({ path: text(), large: text(), thumbnail: text() })
}

/** The persona that answers others on its owner's behalf. */
export class AIStandInSetting extends JsonRecord {
  id = ''
  userId = ''
  /** The answers, by question key. */
  infos = new Map<string, string[]>()
  descAudio: Audio | undefined = undefined
  /** The question keys in the order in which the answers are shown. */
  keys: string[] = []
  images: AIStandInImage[] = []
  selectedImagePath = ''
  selectedImageLarge = ''
  name = ''
  settingDesc = ''
  modelId = ''
  /** The index of an `AISpeakerType`. */
  modelType = 0
  speakerId = ''

  static override fields = this.table<AIStandInSetting>({
    id: text(),
    userId: text(),
    infos: mapOf(listOf(text())),
    descAudio: optional(Audio),
    keys: unlessEmpty(listOf(text())),
    images: unlessEmpty(listOf(record(AIStandInImage))),
    selectedImagePath: text(),
    selectedImageLarge: text(),
    name: text(),
    settingDesc: text(),
    modelId: text(),
    modelType: integer(),
    speakerId: text(),
  })
}

export class AIStandInChat extends JsonRecord {
  id = ''
  senderId = ''
  /** Written by the owner, not by the stand-in. */
  isManually = false
  audio: Audio | undefined = undefined
  text = ''

  static override fields = this.table<AIStandInChat>({
    id: text(),
    senderId: text(),
    isManually: flag(),
    audio: optional(Audio),
    text: text(),
  })
}

/** How a conversation matched the persona: setting key to details, as the server sends them. */
export type SettingMatch = Map<string, JsonMap>
export const settingMatches = () => unlessEmpty(listOf<SettingMatch>(mapOf(map())))

/** One conversation of a visitor with somebody's stand-in. */
export class AIStandInSession extends JsonRecord {
  id = ''
  /** The visitor. */
  userId = ''
  /** The stand-in's owner. */
  aiStandInUserId = ''
  chats: AIStandInChat[] = []
  manuallyEnd = false
  isOver = false
  settingMatchResult: SettingMatch[] = []
  /** -1 until the server has judged. */
  friendlinessResult = -1
  maxSessionChatSize = 0
  createdAt = 0

  static override fields = this.table<AIStandInSession>({
    id: text(),
    userId: text(),
    aiStandInUserId: text(),
    chats: unlessEmpty(listOf(record(AIStandInChat))),
    manuallyEnd: flag(),
    isOver: flag(),
    settingMatchResult: settingMatches(),
    friendlinessResult: integer(-1),
    maxSessionChatSize: integer(),
    createdAt: integer(),
  })
}
