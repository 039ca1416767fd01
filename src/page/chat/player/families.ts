// Which messages are played together, what is said about them, and what is played of each.
import type { Audio } from '../../../model/audio'
import type { Chat, Media } from '../../../model/chat'
import { allChatTypes, ChatType, toChatType } from '../../../model/enum/chat_type'
import type { Session } from '../../../model/session'
import { chatKindOf, isGroupNotice } from '../../../widget/chat/chat_kinds'
import * as lines from '../../../widget/chat/notice_lines'
import { commentIn, needed, person, post, type Run, sender } from '../../../widget/chat/notice_lines'

export type Content =
  | { type: 'voice'; audio: Audio }
  | { type: 'text'; text: string; atUserMap: Map<string, string> }
  | { type: 'notice'; runs: Run[] }
  | { type: 'strip' }

/** A part of a summary; one that doesn't apply is false or empty. */
type Piece = Run | false

/** Its functions throw on a message that lacks what its kind needs. */
interface Family {
  kinds: ChatType[]
  /** What the messages of a group have in common. Without it, each is a group of its own. */
  same?: ((chat: Chat) => unknown)[]
  summary: (first: Chat, all: Chat[], session: Session) => Piece[]
  content?: (chat: Chat, session: Session) => Content | undefined
  /** Only the first message is played: it stands for all. */
  playsOnce?: boolean
  /** The card of the post is shown, with a heart if the group has a message of that kind. */
  post?: 'plain' | { likedBy: ChatType }
}

const bySender = ({ sender: user }: Chat) => user?.id
const byPost = ({ media }: Chat) => media?.id
const byChatUser = ({ chatUser }: Chat) => chatUser?.id
const onOnePost = [bySender, byPost]

const voice = ({ audio }: Chat | Media): Content => ({ type: 'voice', audio: needed(audio) })
const text = (from: Chat | Media): Content => ({
  type: 'text',
  text: from.content,
  atUserMap: from.getAtUserMap(),
})
const voiceOrText =
  (voiceKind: ChatType, textKind: ChatType) =>
  (chat: Chat): Content | undefined =>
    chat.chatType === voiceKind ? voice(chat) : chat.chatType === textKind ? text(chat) : undefined
const postText = ({ media }: Chat) => text(needed(media))

function quotedComment(chat: Chat) {
  const comment = commentIn(chat)
  return comment.audio ? voice(comment) : text(comment)
}

function groupNotice(chat: Chat, session: Session): Content {
  const { body } = chatKindOf(chat).read(chat, session)
  return { type: 'notice', runs: 'runs' in body ? body.runs : [] }
}

const count = (all: Chat[], kind: ChatType) => all.filter(({ chatType }) => chatType === kind).length
/** "2条语音和1段文字", without what there is none of. */
const tally = (all: Chat[], ...units: [ChatType, string][]) =>
  units.flatMap(([kind, unit]) => (count(all, kind) ? count(all, kind) + unit : [])).join('和')
const voicesAndTexts = (all: Chat[], voiceKind: ChatType, textKind: ChatType) =>
  tally(all, [voiceKind, '条语音'], [textKind, '段文字'])
const several = ({ length }: Chat[], unit: string) => length > 1 && length + unit

const chatUser = (chat: Chat) => person(chat.chatUser)
const owner = ({ media }: Chat) => person(media?.user)
/** The post's author isn't named twice. After "你" it is "你" again, since "TA" would be whoever sent the message. */
const ownerAgain = (chat: Chat) =>
  chat.chatUser?.id === chat.media?.user.id && !chat.chatUser?.isLoginUser ? 'TA' : owner(chat)
const theirComment = (chat: Chat) => [chatUser(chat), '在', ownerAgain(chat), '的', post(chat), '发送的评论']

/** Likes and comments under one post; `also` for those that the user is only told of. */
const reactions = (like: ChatType, voiceKind: ChatType, textKind: ChatType, also = ''): Family => ({
  kinds: [like, voiceKind, textKind],
  same: onOnePost,
  post: { likedBy: like },
  content: also ? undefined : voiceOrText(voiceKind, textKind),
  summary(first, all) {
    const likes = count(all, like)
    const sent = voicesAndTexts(all, voiceKind, textKind)
    const verb = likes ? `点赞了${likes > 1 ? `${likes}次` : ''}` : '向'
    const tail = sent && `${likes ? '，并' : ''}发送了${sent}`
    return [sender(first), also + verb, owner(first), '的', post(first), tail]
  },
})

const likesPart = (kind: ChatType, part: string, content: Family['content']): Family => ({
  kinds: [kind],
  same: onOnePost,
  post: 'plain',
  playsOnce: true,
  content,
  summary: (first, all) => [
    sender(first),
    '点赞了',
    several(all, '次'),
    chatUser(first),
    '发布的',
    post(first),
    part,
  ],
})

const oneLine = (kind: ChatType, line: lines.Line): Family => ({
  kinds: [kind],
  summary: (chat, _, session) => line(chat, session),
})

function endStandIn(chat: Chat, session: Session): Run[] {
  const talk = lines.standInIn(chat, session)
  return [sender(chat), talk.standIn.manuallyEnd ? '主动结束了' : '完成了', talk]
}

const groupNoticeKinds = allChatTypes.filter(isGroupNotice)

const families: Family[] = [
  {
    kinds: [ChatType.Audio, ChatType.Text],
    same: [bySender],
    content: voiceOrText(ChatType.Audio, ChatType.Text),
    summary: (first, all) => [sender(first), `发送了${voicesAndTexts(all, ChatType.Audio, ChatType.Text)}`],
  },
  {
    kinds: [ChatType.Image, ChatType.Video],
    same: [bySender],
    playsOnce: true,
    content: () => ({ type: 'strip' }),
    summary: (first, all) => [
      sender(first),
      `发送了${tally(all, [ChatType.Video, '条视频'], [ChatType.Image, '张图片'])}`,
    ],
  },
  { kinds: [ChatType.System], same: [], content: text, summary: (_, all) => [`收到${all.length}条系统消息`] },
  {
    kinds: groupNoticeKinds,
    same: [],
    content: groupNotice,
    summary: (_, all) => [`收到${all.length}条群系统消息`],
  },
  {
    kinds: [ChatType.Withdraw],
    same: [bySender],
    summary: (first, all) => [sender(first), `撤回了${all.length}条消息`],
  },
  reactions(ChatType.MediaLike, ChatType.MediaAudio, ChatType.MediaText),
  reactions(ChatType.MediaLikeNotify, ChatType.MediaAudioChatNotify, ChatType.MediaTextChatNotify, '也'),
  {
    kinds: [ChatType.MediaAudioReply, ChatType.MediaTextReply],
    same: [...onOnePost, byChatUser],
    post: 'plain',
    content: voiceOrText(ChatType.MediaAudioReply, ChatType.MediaTextReply),
    summary: (first, all) => [
      sender(first),
      `发送了${voicesAndTexts(all, ChatType.MediaAudioReply, ChatType.MediaTextReply)}回复`,
      ...theirComment(first),
    ],
  },
  likesPart(ChatType.MediaAudioLike, '中的语音', ({ media }) => voice(needed(media))),
  likesPart(ChatType.MediaContentLike, '中的文字', postText),
  {
    kinds: [ChatType.MediaChatLike],
    same: onOnePost,
    content: quotedComment,
    summary: (first, all) => [sender(first), '点赞了', several(all, '条'), ...theirComment(first)],
  },
  {
    kinds: [ChatType.MediaAt],
    post: 'plain',
    playsOnce: true,
    content: postText,
    summary: chat => [sender(chat), '在', post(chat), '中提到了', chatUser(chat)],
  },
  {
    kinds: [ChatType.MediaChatAt],
    same: onOnePost,
    post: 'plain',
    content: quotedComment,
    summary: (first, all) => [
      sender(first),
      '在',
      ownerAgain(first),
      '的',
      post(first),
      '评论中',
      all.length > 1 && `有${all.length}条评论`,
      '提到了',
      chatUser(first),
    ],
  },
  oneLine(ChatType.StartSessionTopic, lines.startTopic),
  oneLine(ChatType.StopSessionTopic, lines.topicLine('结束了', '模式')),
  oneLine(ChatType.SetSessionTopicPublic, lines.setTopicPublic),
  oneLine(ChatType.SetSessionTopicNotPublic, lines.setTopicNotPublic),
  oneLine(ChatType.AIStandInSessionStart, lines.startStandIn),
  oneLine(ChatType.AIStandInSessionEnd, endStandIn),
]

export const unsupportedText = '当前版本不支持显示该消息'
export const unsupported: Family = { kinds: [], summary: () => [unsupportedText] }

const byKind = new Map(families.flatMap(family => family.kinds.map(kind => [kind, family] as const)))

export const familyOf = ({ chatType }: Chat): Family => byKind.get(toChatType(chatType)) ?? unsupported

function isReadable(chat: Chat, session: Session): boolean {
  try {
    const { summary, content } = familyOf(chat)
    summary(chat, [chat], session)
    content?.(chat, session)
    return true
  } catch {
    return false
  }
}

/** A malformed message belongs with no other. */
export function belongTogether(one: Chat, other: Chat, session: Session): boolean {
  const family = familyOf(one)
  if (family !== familyOf(other) || !family.same?.every(of => of(one) === of(other))) return false
  return isReadable(one, session) && isReadable(other, session)
}
