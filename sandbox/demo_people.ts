import { ChatType } from '../src/model/enum/chat_type'
import { NotificationType, ObjectType, SessionType } from '../src/model/enum/enums'
import type { Chat } from '../src/model/chat'
import type { JsonMap } from '../src/model/json'
import { MQTTMessageType, SessionChat, SessionNotification } from '../src/model/push_message'
import { job, type Tools } from './api'
import { attachSpeech, messageFolder } from './attachments'
import type { Push } from './broker'
import { groups } from './chat_groups'
import { say, type Session } from './messages'
import { people, serviceAccountId } from './people'
import { canSee, friendsWhoSee, type Post, posts } from './posts'
import { speak } from './speech'
import { isSignedIn } from './tokens'
import type { World } from './world'

/** How long somebody needs to answer, in milliseconds. */
const answerDelay = 1000
const listeningDelay = 3000
/** One answer in so many is spoken; one to a voice always is. */
const voiceEvery = 3

const answers = [
  '好的，没问题！',
  '哈哈哈，真的吗？',
  '我也是这么想的。',
  '等我一下，马上回来。',
  '晚上一起吃饭吗？',
  '收到，谢谢你告诉我。',
  '这个主意不错，算我一个。',
  '刚才在忙，现在看到了。',
  '天气这么好，出去走走吧。',
  '你说得对。',
]
const answersToQuestions = ['让我想想……', '应该可以吧。', '我觉得没问题。', '这个我也不太清楚。', '当然啦！']
const serviceAnswer = '感谢你的反馈，我们会尽快查看。也可以点下方的“常见问题”查找答案。'

export const toUser = (sessionId: string): Session => ({ sessionId, sessionType: SessionType.User })

/** Somebody writes, or says, something. */
export async function write(
  tools: Tools,
  senderId: string,
  session: Session,
  text: string,
  { isSpoken = false } = {},
) {
  if (!isSpoken) return say(tools, { ...session, senderId, chatType: ChatType.Text, content: text })
  const speech = await speak(text, pitchOf(senderId))
  const id = tools.world.newId()
  const audio = { ...attachSpeech(tools, senderId, id, speech, text, messageFolder), id: tools.world.newId() }
  return say(tools, { ...session, id, senderId, chatType: ChatType.Audio, audio })
}

/** Everybody has a voice of their own. */
export const pitchOf = (id: string) => 25 + (checksum(id) % 50)
const checksum = (id: string) => id.split('').reduce((sum, character) => sum + character.charCodeAt(0), 0)

const writeLater = job('write', write)
const act = job('act', ({ as }, id: string, path: string, body: JsonMap) => as(id, path, body))

/** What a demo person does with a push, in place of a phone. */
export const hear = job('hear', (tools, id: string, { type, data }: Push) => {
  if (type === MQTTMessageType.PushChat) {
    for (const chat of SessionChat.fromJson(data).chats)
      if (isToBeAnswered(tools, id, chat)) answer(tools, id, chat)
  }
  if (type === MQTTMessageType.PushNotifications) {
    for (const { id: notificationId, notificationType } of SessionNotification.fromJson(data).notifications) {
      const path = acceptPaths[notificationType]
      if (path) tools.later(answerDelay, act, id, path, { notificationId })
    }
  }
})

const admire = job('admire a voice', ({ world, as }, admirer: string, postId: string) => {
  const like = { objectType: ObjectType.MediaAudio, objectId: postId }
  return canSee(world, admirer, posts(world).get(postId)!) && as(admirer, '/like/add_like', like)
})

/** One of the friends who can see a new post listens to its voice, and likes it. */
export function admireVoice({ world, later }: Tools, post: Post) {
  if (!post.audio || isPlayed(world, post.userId)) return
  const admirer = friendsWhoSee(world, post).find(id => id !== serviceAccountId && isPlayed(world, id))
  if (admirer) later(listeningDelay, admire, admirer, post.id)
}

const acceptPaths: Record<number, string> = {
  [NotificationType.FriendRequest]: '/friend/accept_friend_request',
  [NotificationType.InviteChatGroupMembersRequest]: '/chat_group/accept_request',
  [NotificationType.JoinChatGroupByQRCodeRequest]: '/chat_group/accept_request',
}

const isAnswered = new Set([
  ChatType.Text,
  ChatType.Audio,
  ChatType.Image,
  ChatType.Video,
  ChatType.Condition,
])

/** Whether the sandbox acts for somebody. */
export const isPlayed = (world: World, id: string) => people(world).get(id)?.isDemo && !isSignedIn(world, id)

/** Whoever is mentioned answers in a group, else one of its demo people. They never answer each other. */
function isToBeAnswered({ world }: Tools, id: string, { sender, chatType, ...chat }: Chat): boolean {
  if (!sender || isPlayed(world, sender.id) || !isAnswered.has(chatType)) return false
  if (chat.sessionType === SessionType.User) return chat.sessionId === id
  const members = (groups(world).get(chat.sessionId)?.memberIds ?? []).filter(member =>
    isPlayed(world, member),
  )
  const mentioned = Object.keys(JSON.parse(chat.atUsers || '{}') as object)
  const called = members.filter(member => mentioned.includes(member))
  return called.length ? called.includes(id) : members[checksum(chat.id) % members.length] === id
}

function answer(
  { world, later }: Tools,
  id: string,
  { sender, sessionId, sessionType, chatType, content }: Chat,
) {
  const session = sessionType === SessionType.Group ? { sessionId, sessionType } : toUser(sender!.id)
  const isQuestion = /[?？吗呢]$/.test(content)
  const text = id === serviceAccountId ? serviceAnswer : world.pick(isQuestion ? answersToQuestions : answers)
  const isSpoken = id !== serviceAccountId && (chatType === ChatType.Audio || world.random() * voiceEvery < 1)
  later(answerDelay, writeLater, id, session, text, { isSpoken })
}
