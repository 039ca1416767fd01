import type { Audio } from '../src/model/audio'
import { ChatType } from '../src/model/enum/chat_type'
import { SessionType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import { Topic } from '../src/model/topic'
import { Refusal, type Tools } from './api'
import type { Plain } from './attachments'
import { toText } from './envelope'
import { keepMessage, participantsOf, say, type Session } from './messages'
import { userOf } from './people'
import { table, type World } from './world'

/** A voice topic: for a while, a conversation in voices alone. */
export interface TopicRow {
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

export const topics = table<TopicRow>('topics')

export function topicOf(world: World, row: TopicRow): Topic {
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

export const sessionIdsOf = (userId: string, { sessionId, sessionType }: Session) =>
  sessionType === SessionType.Group ? [sessionId] : [userId, sessionId]

/** The topic's conversation as `userId` addresses it. */
export function sessionFor(userId: string, { sessionType, sessionIds }: TopicRow): Session {
  if (sessionType === SessionType.User && !sessionIds.includes(userId)) throw new Refusal(6402, '话题不存在')
  return { sessionType, sessionId: sessionIds.find(id => id !== userId)! }
}

/** In seconds. */
const longestTopic = 24 * 3600

/** Nobody watches the clock: a topic is found to have run out when it's asked for. */
export function endIfOverdue({ now }: Tools, row: TopicRow): TopicRow {
  if (!row.endedAt && now >= row.createdAt + longestTopic) row.endedAt = row.createdAt + longestTopic
  return row
}

/** Writes what somebody has done to a topic into its conversation. */
export function report(tools: Tools, senderId: string, row: TopicRow, chatType: ChatType) {
  const content = toText(topicOf(tools.world, row))
  // Whoever has been blocked since can still end it.
  const readers = row.sessionType === SessionType.User ? row.sessionIds : undefined
  say(tools, { ...sessionFor(senderId, row), senderId, chatType, content }, readers)
}

export function startTopic(tools: Tools, userId: string, session: Session): TopicRow {
  const row: TopicRow = {
    id: tools.world.newId(),
    sessionType: session.sessionType,
    sessionIds: sessionIdsOf(userId, session),
    isPublic: 0,
    setIsPublicUserId: '',
    startUserId: userId,
    endUserId: '',
    createdAt: tools.now,
    endedAt: 0,
  }
  topics(tools.world).set(row.id, row)
  report(tools, userId, row, ChatType.StartSessionTopic)
  return row
}

export function stopTopic(tools: Tools, userId: string, row: TopicRow) {
  Object.assign(row, { endedAt: tools.now, endUserId: userId })
  report(tools, userId, row, ChatType.StopSessionTopic)
}

interface TopicVoice {
  id: string
  senderId: string
  audio: Plain<Audio>
  atUsers?: string
}

/** The listeners are only told that there is a new voice, and fetch it themselves. */
export function addVoice(tools: Tools, row: TopicRow, voice: TopicVoice) {
  const session = sessionFor(voice.senderId, row)
  const message = keepMessage(tools, { ...session, ...voice, chatType: ChatType.Audio, topicId: row.id })
  const listeners = participantsOf(tools.world, voice.senderId, session)
  tools.push(listeners, MQTTMessageType.NewSessionTopicChats, { topic_id: row.id })
  return message
}
