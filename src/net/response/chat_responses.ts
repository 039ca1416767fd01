import { Chat } from '../../model/chat'
import { flag, optional, required } from '../../model/json'
import { Topic } from '../../model/topic'
import { paging } from './paging'
import { from, ids, many, one, view } from './view'

/** The message as the server stored it. */
export class ChatResponse extends view({ chat: one(Chat) }) {}
export class ChatsResponse extends view({ chats: many(Chat), ...paging }) {}

export class GetChatSessionIdsResponse extends view({ sessionIds: ids }) {}

export class StartSessionTopicResponse extends view({ topic: one(Topic) }) {}
export class TopicResponse extends view({ topic: one(Topic) }) {}
export class TopicsResponse extends view({ topics: many(Topic), ...paging }) {}

const topicMode = { isOnTopicMode: from('is_on_topic_mode', required(flag())), topic: optional(Topic) }

export class CheckSessionTopicModeResponse extends view(topicMode) {}
export class CheckTopicModeResponse extends view(topicMode) {}
