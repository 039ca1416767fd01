import { integer, listOf, mapOf, text } from '../../model/json'
import { RequestIdResponse } from '../response/shared_responses'
import {
  AddAIStandInSessionChatResponse,
  AIStandInSessionsResponse,
  AIStandInSettingQuestionsResponse,
  AIStandInSettingResponse,
  CheckStandInKeyContentResponse,
  GetAIStandInChatedUserPagedResponse,
  GetAIStandInSessionResponse,
  GetAIStandInUsersResponse,
  GetRecommendAIStandInUsersResponse,
  GetUserChatedAIStandInPagedResponse,
  IsSetAIStandInSettingResponse,
} from '../response/stand_in_responses'
import { chosenSpeaker, naming, voice } from './body_fields'
import { ask, change, make } from './endpoint'

// The user's own stand-in. Checks, edits and drawing are accepted at once; their results are pushed.
export const IsSetAIStandInSetting = ask('/stand_in/is_set_setting', {}, IsSetAIStandInSettingResponse)
export const getStandInSetting = ask('/stand_in/get_setting', {}, AIStandInSettingResponse)
export const getAIStandInSettingDetail = ask('/stand_in/get_setting_detail', {}, AIStandInSettingResponse)
export const getStandInSettingQuestions = ask(
  '/stand_in/get_setting_questions',
  {},
  AIStandInSettingQuestionsResponse,
)
/** Checks a typed answer; `requestId` is that of the question's last check. */
export const checkStandInKeyContent = change(
  '/stand_in/check_key_content',
  { key: naming(text()), content: text(), requestId: '' },
  CheckStandInKeyContentResponse,
)

/** All by question key: chosen options, typed answers, and the accepted checks of these. */
const answers = {
  selectSetting: mapOf(listOf(text())),
  inputSetting: mapOf(text()),
  inputSettingRequestIds: mapOf(text()),
}
export const setStandInSetting = make('/stand_in/set_setting', answers)
/** Saves the answers of one category. */
export const set1StandInSetting = change('/stand_in/set_1setting', answers, AIStandInSettingResponse)

export const setAIStandInSettingName = change('/stand_in/set_setting_name', { name: text() })
export const setAIStandInSettingDesc = change('/stand_in/set_setting_desc', { settingDesc: text() })
export const setAIStandInSettingAudio = change('/stand_in/set_setting_audio', {
  ...chosenSpeaker,
  audioDesc: text(),
})
export const resetAIStandInSettingNameAndDesc = make(
  '/stand_in/reset_setting_name_desc',
  {},
  RequestIdResponse,
)
export const resetStandInSettingDescAudio = make('/stand_in/reset_setting_desc_audio', {}, RequestIdResponse)
export const createAIStandInSettingImage = make('/stand_in/create_setting_image', {})
export const setAIStandInSettingImage = change(
  '/stand_in/set_setting_image',
  { image: text() },
  AIStandInSettingResponse,
)
export const removeAIStandInSettingImage = change(
  '/stand_in/remove_setting_image',
  { image: text() },
  AIStandInSettingResponse,
)

// The stand-ins of others, and those who came to one's own.
export const getAIStandInUsers = ask('/stand_in/get_users', {}, GetAIStandInUsersResponse)
export const getRecommendAIStandInUsers = ask(
  '/stand_in/get_recommend_users',
  {},
  GetRecommendAIStandInUsersResponse,
)
/** With whom one's own stand-in has chatted. */
export const getAIStandInChatedUserPaged = ask(
  '/stand_in/get_chated_users',
  { lastScore: '', size: 10 },
  GetAIStandInChatedUserPagedResponse,
)
/** With whose stand-ins the user has chatted. */
export const getUserChatedAIStandInPaged = ask(
  '/stand_in/get_user_chated_users',
  { lastScore: '', size: 10 },
  GetUserChatedAIStandInPagedResponse,
)

const page = integer()
const sessionId = text()

/** The user's chats with somebody's stand-in. */
export const getAIStandInSessionHistory = ask(
  '/stand_in/get_history',
  { aiStandInUserId: text(), size: 10, page },
  AIStandInSessionsResponse,
)
/** Somebody's chats with the user's own stand-in. */
export const getUserAIStandInSessionHistory = ask(
  '/stand_in/get_user_history',
  { chatUserId: text(), size: 10, page },
  AIStandInSessionsResponse,
)
export const getAIStandInSession = ask('/stand_in/get_session', { sessionId }, GetAIStandInSessionResponse)
export const getLatestAIStandInSession = ask(
  '/stand_in/get_latest_session',
  { aiStandInUserId: text() },
  GetAIStandInSessionResponse,
)
export const addAIStandInSessionChat = make(
  '/stand_in/add_session_chat',
  { sessionId, ...voice },
  AddAIStandInSessionChatResponse,
)
export const manullyEndAIStandInSession = change('/stand_in/manully_end', { sessionId: '' })
