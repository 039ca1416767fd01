import { ChatType } from '../../src/model/enum/chat_type'
import { SessionType } from '../../src/model/enum/enums'
import { FailureCode } from '../../src/net/response/failure_code'
import { page, Refusal, route, type Call } from '../api'
import { requiredVoiceOf } from '../attachments'
import { groupFor } from '../chat_groups'
import { answerInTopic } from '../demo_topics'
import { chatOf, messages, participantsOf, sessionOf, type Session } from '../messages'
import {
  addVoice,
  endIfOverdue,
  report,
  sessionFor,
  sessionIdsOf,
  startTopic,
  stopTopic,
  topicOf,
  type TopicRow,
  topics,
} from '../topics'
import type { World } from '../world'
import { mentionsOf } from './chat'

/** Who was blocked, or whose friend has closed the account, can't speak any more, but still hears what was said. */
function checkListener({ world, user }: Call, { sessionId, sessionType }: Session) {
  if (sessionType === SessionType.Group) groupFor(world, user.id, sessionId)
}

/** The topics of the conversation that a request names, newest first. */
function topicsFor(call: Call): TopicRow[] {
  const { world, user, body } = call
  const session = sessionOf(body)
  checkListener(call, session)
  const ids = sessionIdsOf(user.id, session)
  return [...topics(world).values()]
    .filter(({ sessionIds }) => sessionIds.length === ids.length && sessionIds.every(id => ids.includes(id)))
    .map(topic => endIfOverdue(call, topic))
    .reverse()
}

const runningTopic = (call: Call) => topicsFor(call).find(({ endedAt }) => !endedAt)

/** The topic that a request names, if its sender takes part in the conversation, or anybody may listen. */
function topicFor(call: Call, isListening = false): TopicRow {
  const { world, user, body } = call
  const topic = topics(world).get(body.text('topicId'))
  if (!topic) throw new Refusal(6402, '话题不存在')
  if (!isListening) participantsOf(world, user.id, sessionFor(user.id, topic))
  else if (!topic.isPublic) checkListener(call, sessionFor(user.id, topic))
  return endIfOverdue(call, topic)
}

route('/topic/start_session_topic', call => {
  const session = sessionOf(call.body)
  participantsOf(call.world, call.user.id, session)
  if (runningTopic(call)) throw new Refusal(FailureCode.TopicAlreadyRunning, '话题模式已开启')
  return { topic: topicOf(call.world, startTopic(call, call.user.id, session)) }
})

route('/topic/stop_session_topic', call => {
  const topic = runningTopic(call)
  if (!topic) throw new Refusal(FailureCode.TopicOver, '话题模式已关闭')
  stopTopic(call, call.user.id, topic)
  return { topic: topicOf(call.world, topic) }
})

route('/topic/set_topic_is_public', call => {
  const topic = topicFor(call)
  Object.assign(topic, { isPublic: call.body.integer('isPublic'), setIsPublicUserId: call.user.id })
  const chatType = topic.isPublic ? ChatType.SetSessionTopicPublic : ChatType.SetSessionTopicNotPublic
  report(call, call.user.id, topic, chatType)
  return { topic: topicOf(call.world, topic) }
})

const modeReply = (world: World, topic: TopicRow | undefined) => ({
  is_on_topic_mode: topic?.endedAt === 0,
  topic: topic ? topicOf(world, topic) : null,
})

route('/topic/check_session_topic_mode', call => modeReply(call.world, topicsFor(call)[0]))
route('/topic/check_topic_mode', call => modeReply(call.world, topicFor(call, true)))

route('/topic/get_session_topics', call => {
  const { topics: rows, ...cursor } = page(call.body, topicsFor(call), 'topics')
  return { topics: rows.map(row => topicOf(call.world, row)), ...cursor }
})

route('/topic/add_session_topic_ai_chat', async call => {
  const { world, user } = call
  const topic = topicFor(call)
  if (topic.endedAt) throw new Refusal(FailureCode.TopicOver, '话题模式已关闭')
  const id = world.newId()
  const audio = await requiredVoiceOf(call, id)
  const message = addVoice(call, topic, { id, senderId: user.id, audio, atUsers: mentionsOf(call) })
  answerInTopic(call, topic, user.id)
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
