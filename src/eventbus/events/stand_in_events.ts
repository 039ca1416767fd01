import type { AIStandInSession } from '../../model/ai_stand_in'
import type { AIStandInSelectType } from '../../model/enum/stand_in_select_type'
import type {
  AIStandInChatAutoReplyResult,
  AIStandInFriendlinessResult,
  AIStandInSettingCheckKeyContentResult,
  AIStandInSettingMatchResult,
  AIStandInSettingsResult,
  ResetAIStandInSettingDescAudioResult,
} from '../../model/job_result'
import type { SimpleUser } from '../../model/user'

export class AIStandInSettingCheckKeyContentResultEvent {
  constructor(readonly result: AIStandInSettingCheckKeyContentResult) {}
}

export class SetAIStandInSettingsResultEvent {
  constructor(readonly result: AIStandInSettingsResult) {}
}

export class AIStandInChatAutoReplyResultEvent {
  constructor(readonly result: AIStandInChatAutoReplyResult) {}
}

export class AIStandInSettingMatchResultEvent {
  constructor(readonly result: AIStandInSettingMatchResult) {}
}

export class AIStandInFriendlinessResultEvent {
  constructor(readonly result: AIStandInFriendlinessResult) {}
}

export class ResetAIStandInSettingDescAudioResultEvent {
  constructor(readonly result: ResetAIStandInSettingDescAudioResult) {}
}

/** The user's own stand-in was created or changed. */
export class EditAIStandInEvent {}

/** A chat has closed. What lies below it and shows the same session goes on from there. */
export class AIStandInSessionLeftEvent {
  constructor(readonly session: AIStandInSession) {}
}

/** The first people of a tab of the stand-in directory. */
export class RefreshAIStandInItemEvent {
  constructor(
    readonly selectType: AIStandInSelectType,
    readonly users: SimpleUser[],
  ) {}
}
