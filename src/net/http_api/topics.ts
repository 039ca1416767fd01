import {
  ChatResponse,
  ChatsResponse,
  CheckSessionTopicModeResponse,
  CheckTopicModeResponse,
  StartSessionTopicResponse,
  TopicResponse,
  TopicsResponse,
} from '../response/chat_responses'
import { atUsers, conversation, id, oneOrZero, voice } from './body_fields'
import { ask, change, make } from './endpoint'

const topicId = id()

export const checkSessionTopicMode = ask(
  '/topic/check_session_topic_mode',
  conversation,
  CheckSessionTopicModeResponse,
)
export const startSessionTopic = change(
  '/topic/start_session_topic',
  conversation,
  StartSessionTopicResponse,
  'topic',
)
/** Ends whichever topic runs: a second request could end the next one. */
export const stopSessionTopic = make('/topic/stop_session_topic', conversation, TopicResponse, 'topic')
export const getSessionTopics = ask(
  '/topic/get_session_topics',
  { ...conversation, lastScore: '', size: 10 },
  TopicsResponse,
)
/** Whether this very topic still runs. */
export const checkTopicMode = ask(
  '/topic/check_topic_mode',
  { ...conversation, topicId },
  CheckTopicModeResponse,
)
/** Each direction has a cursor of its own; `isPrevious` asks for older messages. */
export const getSessionTopicChats = ask(
  '/topic/get_session_topic_chats',
  { ...conversation, topicId, lastScore: '', size: 10, isPrevious: oneOrZero() },
  ChatsResponse,
)
export const addSessionTopicAIChat = make(
  '/topic/add_session_topic_ai_chat',
  { ...conversation, topicId, ...voice, atUsers },
  ChatResponse,
)
export const setSessionTopicIsPublic = make(
  '/topic/set_topic_is_public',
  { topicId, isPublic: oneOrZero() },
  TopicResponse,
)
