import { ChatType } from '../../model/enum/chat_type'
import { flag, map, text } from '../../model/json'
import { PreferenceData } from '../../utils/preferences'
import { ChatResponse, GetChatSessionIdsResponse } from '../response/chat_responses'
import { atUsers, conversation, id, oneOrZero, voice } from './body_fields'
import { type BodyOf, ask, change, make } from './endpoint'

/** The kinds of message that `addChat` sends. */
export const chatEndpoints = {
  [ChatType.Audio]: make('/chat/add_audio_chat', conversation, ChatResponse),
  [ChatType.Text]: make(
    '/chat/add_text_chat',
    { ...conversation, atUsers: () => ({}), text: text(), requestId: text() },
    ChatResponse,
  ),
  [ChatType.Image]: make(
    '/chat/add_image_chat',
    { ...conversation, image: map(), requestId: text() },
    ChatResponse,
  ),
  [ChatType.Video]: make(
    '/chat/add_video_chat',
    { ...conversation, video: map(), requestId: text() },
    ChatResponse,
  ),
  [ChatType.Condition]: make(
    '/chat/add_condition_chat',
    { ...conversation, autoSync: () => Number(PreferenceData.isAutoSyncStatusFilter.getValue()) },
    ChatResponse,
  ),
}

type ChatEndpoints = typeof chatEndpoints

export function addChat<Type extends keyof ChatEndpoints>(
  type: Type,
  body: BodyOf<ChatEndpoints[Type]['keys']>,
) {
  return chatEndpoints[type](body as never)
}

/** A voice message. */
export const addAIAudioChat = make(
  '/chat/add_ai_audio_chat',
  {
    audioType: voice.audioType,
    ...conversation,
    modelId: '',
    modelType: 0,
    speakerId: '',
    asrRequestId: '',
    ttsCloneRequestId: '',
    commonAudioId: '',
    atUsers,
  },
  ChatResponse,
)

// Comments on posts; `toUserId` is the person who is answered, if anybody.
export const addMediaAIAudioChat = make(
  '/chat/add_media_ai_audio_chat',
  { mediaId: text(), toUserId: '', ...voice, atUsers },
  ChatResponse,
)
export const addMediaTextChat = make(
  '/chat/add_media_text_chat',
  { text: text(), toUserId: '', mediaId: text(), atUsers, requestId: text() },
  ChatResponse,
)

export const withdrawChat = change('/chat/withdraw_chat', { chatId: id(), ...conversation })
export const withdrawMediaChat = change('/chat/withdraw_media_chat', { chatId: id() })
export const setMediaLike = change('/chat/set_media_like', { isLike: flag(), mediaId: id() })

const sessionId = id()

export const getHideNicknameChatSession = ask(
  '/chat_setting/get_hide_nickname',
  {},
  GetChatSessionIdsResponse,
)
export const getChatSessionDoNotDisturb = ask(
  '/chat_setting/get_do_not_disturb',
  {},
  GetChatSessionIdsResponse,
)
export const getChatSessionTop = ask('/chat_setting/get_top', {}, GetChatSessionIdsResponse)
export const setChatSessionTop = change('/chat_setting/set_top', { sessionId, top: oneOrZero() })
export const setChatSessionDoNotDisturb = change('/chat_setting/set_do_not_disturb', {
  sessionId,
  doNotDisturb: oneOrZero(),
})
export const hideChatSessionNickname = change('/chat_setting/hide_nickname', { sessionId, hide: oneOrZero() })
