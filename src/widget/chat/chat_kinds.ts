import type { Audio } from '../../model/audio'
import type { Chat, Media } from '../../model/chat'
import { ChatType, toChatType } from '../../model/enum/chat_type'
import type { Image } from '../../model/image'
import type { Session } from '../../model/session'
import type { Video } from '../../model/video'
import * as lines from './notice_lines'
import { commentIn, type Line, needed, type Run } from './notice_lines'

/** The comment, or the part of a post, that a notice is about. */
export interface Quote {
  /** Of the comment or the post. */
  id: string
  text: string
  atUserMap: Map<string, string>
  audio?: Audio
  /** Under which id the detail view plays the voice. */
  playId?: string
  isLiked: boolean
}

/** The main part of a message. `none` is for those that are all label and post. */
export type Body =
  | { type: 'none' | 'unsupported' | 'unreadable' | 'system' | 'text' }
  | { type: 'voice'; audio: Audio }
  | { type: 'image'; image: Image }
  | { type: 'video'; video: Video }
  | { type: 'announcement'; runs: Run[] }
  | { type: 'notice'; runs: Run[]; quote?: Quote }

/** What a message shows, from the top down. The row of a notice leaves label and post to the detail view. */
export interface Content {
  tag?: string
  post?: { media: Media; showHeart: boolean }
  body: Body
}

type Read<Part> = (chat: Chat, session: Session) => Part

interface ChatKind {
  /** Throws on a message that lacks what its kind needs. */
  read: Read<Content>
  /** It can be collected. */
  isValidChatType: boolean
  /** It has a text to copy. */
  isTextChatType: boolean
  /** Holding it opens the detail view. */
  hasMenu: boolean
}

const none: Read<Body> = () => ({ type: 'none' })
const unsupported: Read<Body> = () => ({ type: 'unsupported' })
const system: Read<Body> = () => ({ type: 'system' })
const text: Read<Body> = () => ({ type: 'text' })
const voice: Read<Body> = chat => ({ type: 'voice', audio: needed(chat.audio) })
const image: Read<Body> = chat => ({ type: 'image', image: needed(chat.image) })
const video: Read<Body> = chat => ({ type: 'video', video: needed(chat.video) })
const announcement: Read<Body> = (...read) => ({ type: 'announcement', runs: lines.setAnnouncement(...read) })
const notice =
  (line: Line, quote?: (chat: Chat) => Quote): Read<Body> =>
  (chat, session) => ({ type: 'notice', runs: line(chat, session), quote: quote?.(chat) })

function postVoice({ id, media }: Chat): Quote {
  const { audio } = needed(media)
  return { id, text: '', atUserMap: new Map(), audio, playId: `${id}chatSeekBar`, isLiked: true }
}

function postText({ media }: Chat): Quote {
  const post = needed(media)
  return { id: post.id, text: post.content, atUserMap: post.getAtUserMap(), isLiked: true }
}

const comment =
  (place: string, isLiked: boolean) =>
  (chat: Chat): Quote => {
    const quoted = commentIn(chat)
    const { id, content, audio } = quoted
    return { id, text: content, atUserMap: quoted.getAtUserMap(), audio, playId: id + place, isLiked }
  }
const likedComment = comment('mediaChatLikeSeekBar', true)
const mentioningComment = comment('mediaChatAtSeekBar', false)

interface Traits extends Partial<Omit<ChatKind, 'read'>> {
  tag?: string | ((chat: Chat) => string)
  post?: 'plain' | 'liked'
}

const kind = (body: Read<Body>, { tag, post, ...menu }: Traits = {}): ChatKind => ({
  read: (chat, session) => ({
    tag: typeof tag === 'function' ? tag(chat) : tag,
    post: post && { media: needed(chat.media), showHeart: post === 'liked' },
    body: body(chat, session),
  }),
  isValidChatType: false,
  isTextChatType: false,
  hasMenu: true,
  ...menu,
})

const collectable = { isValidChatType: true }
const written = { isValidChatType: true, isTextChatType: true }
const noMenu = { hasMenu: false }
const onPost = (tag: Traits['tag'], traits?: Traits): Traits => ({ tag, post: 'plain', ...traits })

const chatKinds: Record<ChatType, ChatKind> = {
  [ChatType.UnKnown]: kind(unsupported, noMenu),
  [ChatType.Audio]: kind(voice, collectable),
  [ChatType.MediaAudio]: kind(voice, onPost('动态语音评论', collectable)),
  [ChatType.System]: kind(system),
  [ChatType.MediaAudioChatNotify]: kind(notice(lines.alsoSpeaks), onPost('动态语音评论提醒')),
  [ChatType.Text]: kind(text, written),
  [ChatType.Image]: kind(image, collectable),
  [ChatType.Video]: kind(video, collectable),
  [ChatType.Condition]: kind(unsupported, noMenu),
  [ChatType.MediaText]: kind(text, onPost('动态文字评论', written)),
  [ChatType.MediaLike]: kind(none, { tag: '动态点赞', post: 'liked' }),
  [ChatType.MediaTextChatNotify]: kind(notice(lines.alsoWrites), onPost('动态文字评论提醒')),
  [ChatType.MediaLikeNotify]: kind(notice(lines.alsoLikes), onPost('动态点赞提醒')),
  [ChatType.MediaAudioReply]: kind(voice, onPost('动态语音评论回复', collectable)),
  [ChatType.MediaTextReply]: kind(text, onPost('动态文字评论回复', written)),
  [ChatType.MediaAudioLike]: kind(notice(lines.likesVoice, postVoice)),
  [ChatType.MediaChatLike]: kind(notice(lines.likesComment, likedComment)),
  [ChatType.Withdraw]: kind(notice(lines.withdraw)),
  [ChatType.InviteChatGroupMembers]: kind(notice(lines.inviteMembers)),
  [ChatType.SetChatGroupName]: kind(notice(lines.setName)),
  [ChatType.SetChatGroupAnnouncement]: kind(announcement, { tag: '发布公告', ...written }),
  [ChatType.SetChatGroupLeader]: kind(notice(lines.setLeader)),
  [ChatType.SetChatGroupManagers]: kind(notice(lines.setManagers)),
  [ChatType.RemoveChatGroupManagersChatContent]: kind(notice(lines.removeManagers)),
  [ChatType.JoinChatGroupFromQRCodeChatContent]: kind(notice(lines.joinFromQRCode)),
  [ChatType.RemoveChatGroupMember]: kind(notice(lines.removeMember)),
  [ChatType.AutoChangeChatGroupLeader]: kind(notice(lines.autoChangeLeader)),
  [ChatType.DissolutionChatGroup]: kind(notice(lines.dissolution)),
  [ChatType.MediaContentLike]: kind(notice(lines.likesText, postText)),
  [ChatType.MediaAt]: kind(none, { tag: chat => chat.toMediaAtContent, post: 'plain' }),
  [ChatType.MediaChatAt]: kind(notice(lines.mentionsInComment, mentioningComment)),
  [ChatType.StartSessionTopic]: kind(notice(lines.startTopic)),
  [ChatType.StopSessionTopic]: kind(notice(lines.stopTopic)),
  [ChatType.SetSessionTopicPublic]: kind(notice(lines.setTopicPublic)),
  [ChatType.SetSessionTopicNotPublic]: kind(notice(lines.setTopicNotPublic)),
  [ChatType.AIStandInSessionStart]: kind(notice(lines.startStandIn), noMenu),
  [ChatType.AIStandInSessionEnd]: kind(notice(lines.endStandIn), noMenu),
}

export const chatKindOf = (chat: Chat): ChatKind => chatKinds[toChatType(chat.chatType)]

/** What the server says of a change to a group. */
export const isGroupNotice = (chatType: ChatType) =>
  chatType >= ChatType.InviteChatGroupMembers && chatType <= ChatType.DissolutionChatGroup

export const unreadableMessage = '显示该消息时出现异常'

/** Never fails: one malformed message must not keep the others from being drawn. */
export function contentOf(chat: Chat, session: Session): Content {
  try {
    return chatKindOf(chat).read(chat, session)
  } catch {
    return { body: { type: 'unreadable' } }
  }
}

/** The id under which the row of a message plays its voice. */
export const voicePlayId = (chatId: string) => `${chatId}chat`
