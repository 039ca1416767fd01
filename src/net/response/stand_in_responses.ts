import {
  AIStandInChat,
  AIStandInSession,
  AIStandInSetting,
  AIStandInSettingQuestion,
} from '../../model/ai_stand_in'
import { Audio } from '../../model/audio'
import { flag, optional, required, text } from '../../model/json'
import { SimpleUser } from '../../model/user'
import { BaseResponse } from './base_response'
import { paging } from './paging'
import { many, one, view } from './view'

export class IsSetAIStandInSettingResponse extends BaseResponse {
  get isSet() {
    return this.data === true
  }
}

export class AIStandInSettingResponse extends view({ settings: one(AIStandInSetting) }) {}
export class AIStandInSettingQuestionsResponse extends view({
  settings: optional(AIStandInSetting),
  questions: many(AIStandInSettingQuestion),
}) {}

/** With `cached`, the answer has passed before and nothing will be pushed. */
export class CheckStandInKeyContentResponse extends view({ requestId: text(), cached: flag() }) {}

export class GetAIStandInUsersResponse extends view({
  recommendUsers: many(SimpleUser),
  aiStandInChatedUsers: many(SimpleUser),
  userChatedAIStandInUsers: many(SimpleUser),
}) {}

// Settings name their owner by id; the lists need not run in parallel.
const owners = { users: many(SimpleUser), settingList: many(AIStandInSetting) }
export class GetRecommendAIStandInUsersResponse extends view(owners) {}
export class GetUserChatedAIStandInPagedResponse extends view({ ...owners, ...paging }) {}
export class GetAIStandInChatedUserPagedResponse extends view({ users: many(SimpleUser), ...paging }) {}

export class AIStandInSessionsResponse extends view({ sessions: many(AIStandInSession) }) {}
export class GetAIStandInSessionResponse extends view({
  session: one(AIStandInSession),
  descAudio: optional(Audio),
  selectedImageLarge: required(text()),
  name: required(text()),
}) {}
export class AddAIStandInSessionChatResponse extends view({ chat: one(AIStandInChat) }) {}
