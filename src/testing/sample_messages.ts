import { account } from '../model/account'
import { AIStandInSession } from '../model/ai_stand_in'
import { Audio } from '../model/audio'
import { Chat, Media } from '../model/chat'
import { ChatType } from '../model/enum/chat_type'
import { SessionType } from '../model/enum/enums'
import { Image } from '../model/image'
import type { JsonRecord } from '../model/json'
import { Session } from '../model/session'
import { nowInSeconds } from '../model/time'
import { Topic } from '../model/topic'
import { SimpleUser } from '../model/user'
import { Video } from '../model/video'

// For tests and the gallery: a well-formed message of every kind.

/** The gallery's server has the sandbox's pictures and sounds. */
const asset = (name: string) => `${globalThis.location?.origin}/sandbox/assets/${name}`

/** As records stand in the content of a notice. */
const toText = (value: JsonRecord | JsonRecord[]) =>
  JSON.stringify(Array.isArray(value) ? value.map(one => one.toJson()) : value.toJson())

const person = (id: string, name: string, avatarThumbnail: string) =>
  SimpleUser.of({ id, name, avatarThumbnail })
export const li = person('li', '李小雨', asset('tea.jpg'))
export const zhang = person('zhang', '张三', '0xFFF8A045')
const wang = person('wang', '王大鹏', '0xFF3366CC')
export const me = () => person(account.loginUserId, '我', asset('sunset.jpg'))

export const session = Session.fromFriend(li)

export const voice = (asrContent = '早上好，今天天气真不错，一起出去走走吧', seconds = 4.9) =>
  Audio.of({ id: 'voice', audioPath: asset('morning.ogg'), duration: seconds * 1_000_000, asrContent })

const pathsOf = (name: string) => ({
  largePath: asset(name),
  mediumPath: asset(name),
  thumbnailPath: asset(name),
})
export const picture = (width = 400, height = 300) => Image.of({ ...pathsOf('lake.jpg'), width, height })

const cover = asset('portrait_cover.jpg')
const clip = Video.of({
  id: 'clip',
  videoPath: asset('portrait.mp4'),
  width: 360,
  height: 640,
  coverLargePath: cover,
  coverMediumPath: cover,
  coverThumbnailPath: cover,
})

const content = '周末去了湖边[太阳]，风很轻，水很蓝，下次还要再来'
const post = (parts: Partial<Media>) =>
  Media.of({ id: 'post', user: zhang, content, createdAt: nowInSeconds(), ...parts })

export const posts = {
  album: post({ albumPaths: ['lake.jpg', 'city.jpg', 'night_sea.jpg'].map(pathsOf), audio: voice() }),
  video: post({ video: clip }),
  voice: post({ audio: voice() }),
  text: post({}),
}

const text = { content: '@张三 周末一起去爬山吗？[耶耶耶]记得带水', atUsers: '{"zhang":"张三"}' }
export const comment = (parts: Partial<Chat> = text) =>
  toText(Chat.of({ id: 'comment', sender: wang, ...parts }))
const topic = toText(Topic.of({ id: 'topic' }))
export const standIn = (manuallyEnd = false) => toText(AIStandInSession.of({ id: 'talk', manuallyEnd }))

const usualParts: Partial<Record<ChatType, Partial<Chat>>> = {
  [ChatType.Audio]: { audio: voice() },
  [ChatType.MediaAudio]: { media: posts.album, audio: voice('拍得真好') },
  [ChatType.System]: { content: '你们已经是好友了，现在可以开始聊天了[哈哈]' },
  [ChatType.MediaAudioChatNotify]: { media: posts.album },
  [ChatType.Text]: text,
  [ChatType.Image]: { image: picture() },
  [ChatType.Video]: { video: clip },
  [ChatType.MediaText]: { media: posts.video, content: '这是哪里？' },
  [ChatType.MediaLike]: { media: posts.album },
  [ChatType.MediaTextChatNotify]: { media: posts.text },
  [ChatType.MediaLikeNotify]: { media: posts.voice },
  [ChatType.MediaAudioReply]: { media: posts.voice, audio: voice('') },
  [ChatType.MediaTextReply]: { media: posts.text, ...text },
  [ChatType.MediaAudioLike]: { media: posts.voice },
  [ChatType.MediaChatLike]: { media: posts.text, content: comment() },
  [ChatType.InviteChatGroupMembers]: { content: toText([zhang, wang]) },
  [ChatType.SetChatGroupName]: { content: '周末爬山' },
  [ChatType.SetChatGroupAnnouncement]: { content: '周六早上八点在东门集合。\n请带好水和雨衣，不要迟到。' },
  [ChatType.SetChatGroupLeader]: { content: toText(zhang) },
  [ChatType.SetChatGroupManagers]: { content: toText([zhang, wang]) },
  [ChatType.RemoveChatGroupManagersChatContent]: { content: toText([wang]) },
  [ChatType.JoinChatGroupFromQRCodeChatContent]: { content: toText(zhang) },
  [ChatType.AutoChangeChatGroupLeader]: { content: toText(wang) },
  [ChatType.MediaContentLike]: { media: posts.text },
  [ChatType.MediaAt]: { media: posts.text },
  [ChatType.MediaChatAt]: { media: posts.album, content: comment({ audio: voice() }) },
  [ChatType.StartSessionTopic]: { content: topic },
  [ChatType.StopSessionTopic]: { content: topic },
  [ChatType.SetSessionTopicPublic]: { content: topic },
  [ChatType.SetSessionTopicNotPublic]: { content: topic },
  [ChatType.AIStandInSessionStart]: { content: standIn() },
  [ChatType.AIStandInSessionEnd]: { content: standIn() },
}

let count = 0

/** From 李小雨 to the signed-in user, unless `parts` say otherwise. */
export const sampleMessage = (chatType: ChatType, parts: Partial<Chat> = {}): Chat =>
  Chat.of({
    id: `sample${++count}`,
    sessionType: SessionType.User,
    sender: li,
    chatUser: parts.sender?.isLoginUser ? li : me(),
    chatType,
    createdAt: nowInSeconds(),
    expiration: 3600,
    ...usualParts[chatType],
    ...parts,
  })
