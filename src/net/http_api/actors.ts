import { flag, integer, text } from '../../model/json'
import {
  AddAIActorChatResponse,
  AddAIActorResponse,
  GetActorSessionResponse,
  GetActorTagsResponse,
  GetAIActorChatsResponse,
  GetAIActorResponse,
  GetAIActorsListResponse,
  GetHeadAIActorsListResponse,
  GetPreviousAIActorChatsResponse,
  UpdateAIActorResponse,
  UserAIActorSessionsResponse,
} from '../response/actor_responses'
import { RequestIdResponse } from '../response/shared_responses'
import { chosenSpeaker, id } from './body_fields'
import { ask, change, make } from './endpoint'

// Messages to actors and their answers are streamed, apart from pictures.

const page = integer()
const actorId = id()
const sessionId = id()

export const getHeadActorsRecommend = ask('/actor/get_head_actors_recommend', {}, GetHeadAIActorsListResponse)
export const getActorTags = ask('/actor/get_actor_tags', {}, GetActorTagsResponse)
export const getActorsRecommend = ask(
  '/actor/get_actors_recommend',
  { page, size: 20, tag: text() },
  GetAIActorsListResponse,
)
export const getUserActors = ask('/actor/get_user_actors', { page, size: 20 }, GetAIActorsListResponse)
export const getActor = ask('/actor/get_actor', { actorId }, GetAIActorResponse)

/** Draws portraits after a description. */
export const createActorAvatar = make(
  '/actor/create_actor_avatar',
  { prompt: text(), source: 'google_play' },
  RequestIdResponse,
)

const character = {
  /** The uploaded portrait; empty when it stays. */
  avatar: text(),
  requestId: text(),
  name: text(),
  brief: text(),
  systemPrompt: text(),
  ...chosenSpeaker,
  audioDesc: text(),
  isPublic: flag(),
}
/** The server takes an upload's grant once, so this makes no second one. `GrantUsed` says that it is there. */
export const createActor = change('/actor/create_actor', character, AddAIActorResponse)
export const updateActor = change('/actor/update_actor', { actorId, ...character }, UpdateAIActorResponse)

export const getUserActorSessions = ask(
  '/actor/get_user_actor_sessions',
  { page, size: 20 },
  UserAIActorSessionsResponse,
)
export const getLatestActorSession = ask(
  '/actor/get_latest_actor_session',
  { actorId },
  GetActorSessionResponse,
)
export const createActorSession = make('/actor/create_actor_session', { actorId }, GetActorSessionResponse)
export const getLatestAIActorSessionChats = ask(
  '/actor/get_latest_actor_session_chats',
  { sessionId, size: 20, minTime: 0 },
  GetAIActorChatsResponse,
)
export const getPreviousAIActorSessionChats = ask(
  '/actor/get_previous_actor_session_chats',
  { sessionId, size: 10, maxTime: integer() },
  GetPreviousAIActorChatsResponse,
)
export const addAIActorSessionImageChat = make(
  '/actor/add_actor_session_image_chat',
  { sessionId, noAudio: flag(), requestId: text(), imageKey: text() },
  AddAIActorChatResponse,
)
