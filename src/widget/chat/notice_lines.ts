import { AIStandInSession } from '../../model/ai_stand_in'
import { Chat, type Media } from '../../model/chat'
import { listOf, record } from '../../model/json'
import type { Session } from '../../model/session'
import { Topic } from '../../model/topic'
import { SimpleUser, User } from '../../model/user'

// What happened in a conversation, as one sentence. A line is data, so that it can be drawn in any style, measured
// and spoken. Each of them throws on a message that lacks what it tells of.

/** A piece of a line: plain words, or words that stand out. */
export type Run =
  | string
  | { type: 'user'; user: User }
  | { type: 'post'; media: Media }
  | { type: 'topic'; topic: Topic; session: Session }
  | { type: 'standIn'; standIn: AIStandInSession; chatUser: SimpleUser }
  | { type: 'announcement'; text: string }

export type Line = (chat: Chat, session: Session) => Run[]

function wordsOf(run: Run): string {
  if (typeof run === 'string') return run
  switch (run.type) {
    case 'user':
      return run.user.formatDisplayName
    case 'post':
      return '动态'
    case 'topic':
      return '话题'
    case 'standIn':
      return 'AI分身聊天'
    case 'announcement':
      return run.text
  }
}

export const plainText = (runs: Run[]): string => runs.map(wordsOf).join('')

/** A part without which a message of its kind makes no sense. */
export function needed<Part>(part: Part | undefined): Part {
  if (part === undefined) throw new Error('The message lacks a part that its kind needs')
  return part
}

/** The comment that a like or a mention is about. */
export const commentIn = ({ content }: Chat): Chat => Chat.fromJson(JSON.parse(content))

const link = (user: User): Run => ({ type: 'user', user })
export const person = (user: SimpleUser | undefined) => link(User.fromSimpleUser(needed(user)))
export const sender = (chat: Chat) => person(chat.sender)
const userIn = ({ content }: Chat) => link(User.fromJson(JSON.parse(content)))
export const listed = (runs: Run[]) => runs.flatMap((run, index) => (index ? ['、', run] : [run]))
const usersIn = ({ content }: Chat) =>
  listed(listOf(record(User)).read(JSON.parse(content), 'content').map(link))
const inviteesIn = ({ content }: Chat) =>
  listed(listOf(record(SimpleUser)).read(JSON.parse(content), 'content').map(person))

export const withdraw: Line = chat => [sender(chat), '撤回了一条消息']

// Groups

export const inviteMembers: Line = chat => [sender(chat), '邀请', ...inviteesIn(chat), '加入群聊']
export const setName: Line = chat => [sender(chat), `修改群名为“${chat.content}”`]
export const setAnnouncement: Line = chat => [
  sender(chat),
  '发布了群公告：',
  { type: 'announcement', text: chat.content },
]
export const setLeader: Line = chat => [sender(chat), '将群主转让给', userIn(chat)]
export const setManagers: Line = chat => [sender(chat), '添加', ...usersIn(chat), '为管理员']
export const removeManagers: Line = chat => [sender(chat), '取消了', ...usersIn(chat), '的管理员角色']
export const joinFromQRCode: Line = chat =>
  chat.content
    ? [sender(chat), '通过扫描', userIn(chat), '生成的二维码加入群聊']
    : [sender(chat), '通过扫描二维码加入群聊']
export const removeMember: Line = chat => [sender(chat), '将你移出了群聊']
export const autoChangeLeader: Line = chat => ['群管理权自动转让给', userIn(chat)]
export const dissolution: Line = chat => [sender(chat), '解散了群聊']

// Topics and stand-ins

export const topicLine =
  (before: string, after: string): Line =>
  (chat, session) => [
    sender(chat),
    before,
    { type: 'topic', topic: Topic.fromJson(JSON.parse(chat.content)), session },
    after,
  ]

export const startTopic = topicLine('发起了', '模式')
export const stopTopic = topicLine('关闭了', '模式')
export const setTopicPublic = topicLine('设置', '为所有人可见')
export const setTopicNotPublic = topicLine('设置', '为仅群成员可见')

export const standInIn = ({ content }: Chat, { chatUser }: Session) =>
  ({
    type: 'standIn',
    standIn: AIStandInSession.fromJson(JSON.parse(content)),
    chatUser: needed(chatUser),
  }) as const

export const startStandIn: Line = (chat, session) => [sender(chat), '发起了', standInIn(chat, session)]
export const endStandIn: Line = (chat, session) => {
  const talk = standInIn(chat, session)
  return talk.standIn.manuallyEnd
    ? [sender(chat), '主动结束了', talk]
    : [sender(chat), '完成了', talk, '，AI分身聊天报告已自动生成。']
}

// Posts

export const post = ({ media }: Chat): Run => ({ type: 'post', media: needed(media) })
const authorOf = ({ media }: Chat) => needed(media).user

/** Somebody else who wrote the post isn't named again in a line that begins with that name. */
const isAuthorAgain = (chat: Chat) => !authorOf(chat).isLoginUser && authorOf(chat).id === chat.sender?.id
const author = (chat: Chat) => (isAuthorAgain(chat) ? 'TA' : person(authorOf(chat)))

const alsoComments =
  (what: string): Line =>
  chat => [sender(chat), '也向', author(chat), '的', post(chat), what]

export const alsoSpeaks = alsoComments('发送了一条语音')
export const alsoWrites = alsoComments('发送了一段文字')
export const alsoLikes: Line = chat => [sender(chat), '也点赞了', author(chat), '的', post(chat)]

const likesPart =
  (part: string): Line =>
  chat => [sender(chat), '点赞了', person(authorOf(chat)), '发布的', post(chat), part]

export const likesVoice = likesPart('中的语音')
export const likesText = likesPart('中的文字')

/** The author as words that can't be tapped. */
const authorName = (chat: Chat) => (isAuthorAgain(chat) ? 'TA' : authorOf(chat).formatDisplayName)

export const likesComment: Line = chat => {
  const comment = commentIn(chat)
  const writer = authorOf(chat)
  const isLinkedAlready = !writer.isLoginUser && writer.id === comment.sender?.id
  return [
    sender(chat),
    '点赞了',
    person(comment.sender),
    '在',
    isLinkedAlready ? authorName(chat) : person(writer),
    '发布的',
    post(chat),
    `下的${comment.content ? '文字' : '语音'}评论`,
  ]
}

export const mentionsInComment: Line = chat => [
  sender(chat),
  '在',
  authorName(chat),
  '发布的',
  post(chat),
  '评论下提到了',
  chat.isSender ? needed(chat.chatUser).formatDisplayName : '你',
]
