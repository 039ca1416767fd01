import { AISpeaker } from './ai_speaker'
import { AIStandInChat, AIStandInSetting, settingMatches } from './ai_stand_in'
import type { SettingMatch } from './ai_stand_in'
import { Audio } from './audio'
import { flag, integer, JsonRecord, listOf, optional, text, unlessEmpty } from './json'
import { User } from './user'

// Results of long server jobs, as they are pushed. Whoever started a job knows its result by the id that the
// request was answered with.

abstract class JobResult extends JsonRecord {
  /** Whom the push was addressed to. */
  pushUserId = ''
  /** Empty on success. */
  error = ''
  startPushTs = 0
}

const pushUserId = text()
const error = text()
const startPushTs = integer()

/** A text spoken by a cloned voice. */
export class TtsCloneResult extends JobResult {
  ttsCloneRequestId = ''
  text = ''
  audioPath = ''
  duration = 0
  size = 0

  static override fields = this.table<TtsCloneResult>({
    pushUserId,
    ttsCloneRequestId: text(),
    startPushTs,
    text: text(),
    error,
    audioPath: text(),
    duration: integer(),
    size: integer(),
  })
}

/** The text recognised in a recording. */
export class AsrResult extends JobResult {
  audioPath = ''
  text = ''
  language = ''
  size = 0
  duration = 0
  asrRequestId = ''

  static override fields = this.table<AsrResult>({
    pushUserId,
    audioPath: text(),
    text: text(),
    language: text(),
    size: integer(),
    duration: integer(),
    asrRequestId: text(),
    error,
    startPushTs,
  })
}

/** The voice that a synthesis has made, or in which a text was recognised. */
export const audioOfResult = ({ audioPath, duration, size, text: asrContent }: TtsCloneResult | AsrResult) =>
  Audio.of({ id: `${Date.now()}`, audioPath, duration, size, asrContent })

/** A voice job with one audio: a trial of a trained voice, an actor's opening line or spoken reply. */
export class AITtsCloneResult extends JobResult {
  jobId = ''
  outputAudio: Audio | undefined = undefined

  static override fields = this.table<AITtsCloneResult>({
    pushUserId,
    jobId: text(),
    outputAudio: optional(Audio),
    error,
    startPushTs,
  })
}

/** A voice was woken. */
export class UseSpeakerInitResult extends JobResult {
  initRequestId = ''

  static override fields = this.table<UseSpeakerInitResult>({
    pushUserId,
    initRequestId: text(),
    startPushTs,
    error,
  })
}

export class UseSpeakerSwitchResult extends JobResult {
  switchRequestId = ''

  static override fields = this.table<UseSpeakerSwitchResult>({
    pushUserId,
    switchRequestId: text(),
    startPushTs,
    error,
  })
}

/** A personal voice has been prepared. */
export class AISpeakerResult extends JsonRecord {
  pushUserId = ''
  startPushTs = 0
  speaker: AISpeaker | undefined = undefined

  static override fields = this.table<AISpeakerResult>({
    pushUserId,
    startPushTs,
    speaker: optional(AISpeaker),
  })
}

export class AIActorAvatarResult extends JobResult {
  requestId = ''
  jobId = ''
  /** Each the Base64 text of one image. */
  result: string[] = []

  static override fields = this.table<AIActorAvatarResult>({
    pushUserId,
    requestId: text(),
    jobId: text(),
    result: unlessEmpty(listOf(text())),
    error,
    startPushTs,
  })
}

/** An image sent to an actor has been processed; `requestId` is the message's id. */
export class AIActorSessionChatImageResult extends JobResult {
  requestId = ''

  static override fields = this.table<AIActorSessionChatImageResult>({
    pushUserId,
    requestId: text(),
    error,
    startPushTs,
  })
}

/** Whether a typed answer of the stand-in questionnaire may stand. */
export class AIStandInSettingCheckKeyContentResult extends JobResult {
  requestId = ''
  /** "Yes" accepts it. */
  result = ''

  static override fields = this.table<AIStandInSettingCheckKeyContentResult>({
    pushUserId,
    requestId: text(),
    result: text(),
    error,
    startPushTs,
  })
}

/** The stand-in's settings as any change has left them. */
export class AIStandInSettingsResult extends JobResult {
  requestId = ''
  settings: AIStandInSetting | undefined = undefined

  static override fields = this.table<AIStandInSettingsResult>({
    pushUserId,
    requestId: text(),
    settings: optional(AIStandInSetting),
    error,
    startPushTs,
  })
}

export class AIStandInChatAutoReplyResult extends JobResult {
  requestId = ''
  chat: AIStandInChat | undefined = undefined
  /** The conversation has ended. */
  isOver = false

  static override fields = this.table<AIStandInChatAutoReplyResult>({
    pushUserId,
    requestId: text(),
    chat: optional(AIStandInChat),
    isOver: flag(),
    error,
    startPushTs,
  })
}

export class AIStandInSettingMatchResult extends JobResult {
  requestId = ''
  settingMatchResult: SettingMatch[] = []

  static override fields = this.table<AIStandInSettingMatchResult>({
    pushUserId,
    requestId: text(),
    settingMatchResult: settingMatches(),
    error,
    startPushTs,
  })
}

export class AIStandInFriendlinessResult extends JobResult {
  requestId = ''
  friendlinessResult = -1

  static override fields = this.table<AIStandInFriendlinessResult>({
    pushUserId,
    requestId: text(),
    friendlinessResult: integer(-1),
    error,
    startPushTs,
  })
}

/** The stand-in's opening line was made anew. */
export class ResetAIStandInSettingDescAudioResult extends JobResult {
  requestId = ''
  descAudio: Audio | undefined = undefined

  static override fields = this.table<ResetAIStandInSettingDescAudioResult>({
    pushUserId,
    requestId: text(),
    descAudio: optional(Audio),
    error,
    startPushTs,
  })
}

/** Sign-in with a Google or Apple account, pushed to the temporary identity that asked for it. */
export class ThirdPartLoginResult extends JobResult {
  token = ''
  registered = false
  user: User | undefined = undefined

  static override fields = this.table<ThirdPartLoginResult>({
    pushUserId,
    token: text(),
    registered: flag(),
    user: optional(User),
    error,
    startPushTs,
  })
}
