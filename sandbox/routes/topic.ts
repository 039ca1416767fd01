import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { MQTTMessageType } from '../../src/model/push_message'
import { Topic } from '../../src/model/topic'
import { page, Refusal, route, type Call } from '../api'
import { requiredVoiceOf } from '../attachments'
import { toText } from '../envelope'
import { chatOf, keepMessage, messages, participantsOf, say, sessionOf, type Session } from '../messages'
import { userOf } from '../people'
import { table, type World } from '../world'
import { mentionsOf } from './chat'

/** A voice topic: for a while, a conversation in voices alone. */
interface TopicRow {
  id: string
  sessionType: SessionType
  /** The group, or the two people. */
  sessionIds: string[]
  isPublic: number
  setIsPublicUserId: string
  startUserId: string
  endUserId: string
  createdAt: number
  endedAt: number
}

const topics = table<TopicRow>('topics')

function topicOf(world: World, row: TopicRow): Topic {
  const {
    id,
    sessionType,
    sessionIds,
    isPublic,
    setIsPublicUserId,
    startUserId,
    endUserId,
    createdAt,
    endedAt,
  } = row
  return Topic.of({
    id,
    sessionType,
    sessionId: sessionIds[0],
    targetUserId: sessionIds[1] ?? '',
    isPublic,
    setIsPublicUserId,
    startUser: userOf(world, startUserId),
    endUser: endUserId ? userOf(world, endUserId) : undefined,
    isOver: endedAt ? 1 : 0,
    duration: endedAt && endedAt - createdAt,
    createdAt,
    updatedAt: endedAt || createdAt,
  })
}

const sessionIdsOf = (userId: string, { sessionId, sessionType }: Session) =>
  sessionType === SessionType.Group ? [sessionId] : [userId, sessionId]

/** The topics of the conversation that a request names, newest first. */
function topicsFor({ world, user, body }: Call): TopicRow[] {
  const session = sessionOf(body)
  participantsOf(world, user.id, session)
  const ids = sessionIdsOf(user.id, session)
  return [...topics(world).values()]
    .filter(({ sessionIds }) => sessionIds.length === ids.length && sessionIds.every(id => ids.includes(id)))
    .reverse()
}

const runningTopic = (call: Call) => topicsFor(call).find(({ endedAt }) => !endedAt)

/** The topic that a request names, if its sender takes part in the conversation, or anybody may listen. */
function topicFor({ world, user, body }: Call, isListening = false): TopicRow {
  const topic = topics(world).get(body.text('topicId'))
  if (!topic) throw new Refusal(6402, '话题不存在')
  if (!(isListening && topic.isPublic)) participantsOf(world, user.id, sessionFor(user.id, topic))
  return topic
}

/** The topic's conversation as `userId` addresses it. */
function sessionFor(userId: string, { sessionType, sessionIds }: TopicRow): Session {
  if (sessionType === SessionType.User && !sessionIds.includes(userId)) throw new Refusal(6402, '话题不存在')
  return { sessionType, sessionId: sessionIds.find(id => id !== userId)! }
}

/** Writes what became of a topic into its conversation. */
function report(call: Call, row: TopicRow, chatType: ChatType) {
  const topic = topicOf(call.world, row)
  say(call, { ...sessionFor(call.user.id, row), senderId: call.user.id, chatType, content: toText(topic) })
  return { topic }
}

route('/topic/start_session_topic', call => {
  const { world, user, now } = call
  if (runningTopic(call)) throw new Refusal(6401, '话题模式已开启')
  const session = sessionOf(call.body)
  const topic: TopicRow = {
    id: world.newId(),
    sessionType: session.sessionType,
    sessionIds: sessionIdsOf(user.id, session),
    isPublic: 0,
    setIsPublicUserId: '',
    startUserId: user.id,
    endUserId: '',
    createdAt: now,
    endedAt: 0,
  }
  topics(world).set(topic.id, topic)
  return report(call, topic, ChatType.StartSessionTopic)
})

route('/topic/stop_session_topic', call => {
  const topic = runningTopic(call)
  if (!topic) throw new Refusal(6403, '话题模式已关闭')
  Object.assign(topic, { endedAt: call.now, endUserId: call.user.id })
  return report(call, topic, ChatType.StopSessionTopic)
})

route('/topic/set_topic_is_public', call => {
  const topic = topicFor(call)
  Object.assign(topic, { isPublic: call.body.integer('isPublic'), setIsPublicUserId: call.user.id })
  return report(
    call,
    topic,
    topic.isPublic ? ChatType.SetSessionTopicPublic : ChatType.SetSessionTopicNotPublic,
  )
})

const modeReply = (world: World, topic: TopicRow | undefined) => ({
  is_on_topic_mode: topic?.endedAt === 0,
  topic: topic ? topicOf(world, topic) : null,
})

route('/topic/check_session_topic_mode', call => modeReply(call.world, runningTopic(call)))
route('/topic/check_topic_mode', call => modeReply(call.world, topicFor(call, true)))

route('/topic/get_session_topics', call => {
  const { topics: rows, ...cursor } = page(call.body, topicsFor(call), 'topics')
  return { topics: rows.map(row => topicOf(call.world, row)), ...cursor }
})

route('/topic/add_session_topic_ai_chat', async call => {
  const { world, user } = call
  const topic = topicFor(call)
  if (topic.endedAt) throw new Refusal(6403, '话题模式已关闭')
  const id = world.newId()
  const message = keepMessage(call, {
    ...sessionFor(user.id, topic),
    id,
    senderId: user.id,
    chatType: ChatType.Audio,
    audio: await requiredVoiceOf(call, id),
    atUsers: mentionsOf(call),
    topicId: topic.id,
  })
  const listeners = participantsOf(world, user.id, sessionFor(user.id, topic))
  call.push(listeners, MQTTMessageType.NewSessionTopicChats, { topic_id: topic.id })
  return { chat: chatOf(world, message) }
})

/** Oldest first, so that whoever has heard the last voice goes on from there when new ones come. */
route('/topic/get_session_topic_chats', call => {
  const { id } = topicFor(call, true)
  const all = [...messages(call.world).values()].filter(({ topicId }) => topicId === id)
  const cursor = Number(call.body.text('lastScore') || 0)
  const size = call.body.integer('size')
  const isPrevious = call.body.flag('isPrevious')
  const [start, end] = isPrevious ? [Math.max(0, cursor - size), cursor] : [cursor, cursor + size]
  const chats = all.slice(start, end).map(message => chatOf(call.world, message))
  return {
    chats: isPrevious ? chats.reverse() : chats,
    lastScore: String(isPrevious ? start : Math.min(end, all.length)),
    noMoreData: isPrevious ? start === 0 : end >= all.length,
  }
})
