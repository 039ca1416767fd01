import { Audio } from '../src/model/audio'
import { Chat, type Media } from '../src/model/chat'
import { ChatGroup } from '../src/model/chat_group'
import { ChatType } from '../src/model/enum/chat_type'
import { ObjectType, SessionType } from '../src/model/enum/enums'
import { Image } from '../src/model/image'
import { MQTTMessageType } from '../src/model/push_message'
import { Video } from '../src/model/video'
import { Refusal, type Body, type Tools } from './api'
import type { Plain } from './attachments'
import { departures, groupFor, groups } from './chat_groups'
import { likersOf } from './likes'
import { activeState, people, userOf } from './people'
import { table, type World } from './world'

/** A message, or a comment or like of a post that is also a message to somebody. */
export interface Message {
  id: string
  senderId: string
  /** Where it was addressed: the receiver's id, or the group's. */
  sessionId: string
  sessionType: SessionType
  chatType: ChatType
  content: string
  /** Mentioned user id to the name after "@", as JSON text. */
  atUsers: string
  audio?: Plain<Audio>
  image?: Plain<Image>
  video?: Plain<Video>
  /** The post that it is about. */
  mediaId?: string
  /** The voice topic that it was spoken in. */
  topicId?: string
  /** Its receiver had blocked the sender, and never got it. */
  isUnheard?: boolean
  createdAt: number
}

export const messages = table<Message>('messages')

/** How long a message can be recalled and its files fetched. */
const messageLifetime = 7 * 24 * 3600

/** The conversation that a request names. */
export function sessionOf(body: Body) {
  const sessionId = body.text('sessionId')
  return { sessionId, sessionType: body.integer('sessionType') as SessionType }
}
export type Session = ReturnType<typeof sessionOf>

/** Everybody in a conversation that `userId` may write to. */
export function participantsOf(world: World, userId: string, { sessionId, sessionType }: Session): string[] {
  if (sessionType === SessionType.Group) return groupFor(world, userId, sessionId).memberIds
  const other = people(world).get(sessionId)
  if (!other || sessionType !== SessionType.User) throw new Refusal(6030, '会话不存在')
  if (other.profile.state !== activeState) throw new Refusal(6041, '该账号已注销')
  if (other.blacklist.includes(userId)) throw new Refusal(6031, '消息已被对方拒收')
  return [userId, sessionId]
}

/** The message as it travels, with the names, pictures and versions of this moment. */
export function chatOf(world: World, message: Message, media?: Media): Chat {
  const { senderId, sessionId, sessionType, audio, image, video, createdAt } = message
  const group = groups(world).get(sessionId)
  const likedAs = message.mediaId ? ObjectType.MediaChat : ObjectType.Chat
  return Chat.of({
    id: message.id,
    sessionId,
    sessionType,
    sender: userOf(world, senderId),
    chatUser: sessionType === SessionType.User ? userOf(world, sessionId) : undefined,
    chatGroup: group && ChatGroup.of(group),
    chatType: message.chatType,
    content: message.content,
    atUsers: message.atUsers,
    audio: audio && Audio.of(audio),
    image: image && Image.of(image),
    video: video && Video.of(video),
    media,
    likeCount: likersOf(world, likedAs, message.id).length,
    expiration: messageLifetime,
    createdAt,
    updatedAt: createdAt,
  })
}

/** Whether somebody takes part in the conversation of a message, or did so when it was written. */
export const isReader = (world: World, userId: string, { senderId, sessionId, createdAt }: Message) =>
  [senderId, sessionId].includes(userId) ||
  groups(world).get(sessionId)?.memberIds.includes(userId) ||
  createdAt <= (departures(world).get(sessionId)?.get(userId) ?? 0)

export type Draft = Pick<Message, 'senderId' | 'sessionId' | 'sessionType' | 'chatType'> & Partial<Message>

export function keepMessage({ world, now }: Tools, draft: Draft): Message {
  const message = { id: world.newId(), content: '', atUsers: '', createdAt: now, ...draft }
  messages(world).set(message.id, message)
  return message
}

/** Sends a message to everybody in its conversation, its sender included; or to `to` alone. */
export function say(tools: Tools, draft: Draft, to?: string[], media?: Media): Chat {
  const recipients = to ?? participantsOf(tools.world, draft.senderId, draft)
  const chat = chatOf(tools.world, keepMessage(tools, draft), media)
  tools.push(recipients, MQTTMessageType.PushChat, { chats: [chat] })
  return chat
}

/** Takes back what somebody wrote: whoever got it gets its id, and sees a notice in its place. */
export function recall(tools: Tools, userId: string, messageId: string, to?: string[]) {
  const message = messages(tools.world).get(messageId)
  if (message?.senderId !== userId) throw new Refusal(6032, '消息不存在')
  if (message.chatType === ChatType.Withdraw) return
  // Comments on posts can be taken back at any time, and what has told the mentioned of them goes along.
  const isComment = message.mediaId || message.chatType === ChatType.MediaChatAt
  if (!isComment && message.createdAt + messageLifetime < tools.now)
    throw new Refusal(6033, '过期消息无法撤回')
  const { senderId, sessionId, sessionType } = message
  // Whoever has been blocked since can still take it back.
  const readers = to ?? (sessionType === SessionType.User ? [senderId, sessionId] : undefined)
  say(tools, { senderId, sessionId, sessionType, chatType: ChatType.Withdraw, content: messageId }, readers)
  Object.assign(message, { chatType: ChatType.Withdraw, content: '', atUsers: '' })
  delete message.audio
  delete message.image
  delete message.video
}
