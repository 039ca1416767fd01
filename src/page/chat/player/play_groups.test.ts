import { beforeAll, expect, test } from 'vitest'
import type { Chat } from '../../../model/chat'
import { ChatData } from '../../../model/chat_data'
import { allChatTypes, ChatType } from '../../../model/enum/chat_type'
import { newPhone, signIn } from '../../../testing/account'
import { me, posts, sampleMessage, session, standIn, zhang } from '../../../testing/sample_messages'
import { generateChatsGroup } from './play_groups'

beforeAll(async () => {
  await newPhone()
  await signIn('me')
})

type Sample = ChatType | [ChatType, Partial<Chat>]

/** Each group as its summary, followed by the kinds of its other items. */
function outline(samples: Sample[], splitAt?: number) {
  const rows = samples.map(one =>
    ChatData.message(Array.isArray(one) ? sampleMessage(...one) : sampleMessage(one)),
  )
  return generateChatsGroup(rows, session, splitAt).map(({ brief, entries }) =>
    [brief.text, ...entries.map(({ item }) => item.type)].join(' '),
  )
}

const { Audio, Text, Image, Video, MediaLike, MediaAudio, MediaChatLike, MediaChatAt } = ChatType
const fromZhang = { sender: zhang }
const underOwnPost = {
  get chatUser() {
    return me()
  },
  get media() {
    return Object.assign(Object.create(posts.text) as typeof posts.text, { user: me() })
  },
}

test.each<[Sample[], string[]]>([
  [[Audio, Text, Audio], ['李小雨发送了2条语音和1段文字 voice text voice']],
  [
    [Audio, [Audio, fromZhang]],
    ['李小雨发送了1条语音 voice', '张三发送了1条语音 voice'],
  ],
  [
    [Image, Video, Image, Text],
    ['李小雨发送了1条视频和2张图片 media', '李小雨发送了1段文字 text'],
  ],
  [[ChatType.System, [ChatType.System, fromZhang]], ['收到2条系统消息 text text']],
  [[ChatType.SetChatGroupName, [ChatType.DissolutionChatGroup, fromZhang]], ['收到2条群系统消息 text text']],
  [[MediaLike, MediaLike, MediaAudio], ['李小雨点赞了2次张三的动态，并发送了1条语音 voice']],
  [[ChatType.MediaText], ['李小雨向张三的动态发送了1段文字 text']],
  [[ChatType.MediaLikeNotify, ChatType.MediaTextChatNotify], ['李小雨也点赞了张三的动态，并发送了1段文字']],
  [[ChatType.MediaAudioReply], ['李小雨发送了1条语音回复你在张三的动态发送的评论 voice']],
  [[ChatType.MediaAudioLike, ChatType.MediaAudioLike], ['李小雨点赞了2次你发布的动态中的语音 voice']],
  [[ChatType.MediaContentLike], ['李小雨点赞了你发布的动态中的文字 text']],
  [
    [[MediaChatLike, { chatUser: zhang }], MediaChatLike],
    ['李小雨点赞了2条张三在TA的动态发送的评论 text text'],
  ],
  [[[MediaChatLike, underOwnPost]], ['李小雨点赞了你在你的动态发送的评论 text']],
  [[[ChatType.MediaTextReply, underOwnPost]], ['李小雨发送了1段文字回复你在你的动态发送的评论 text']],
  [[MediaChatAt, MediaChatAt], ['李小雨在张三的动态评论中有2条评论提到了你 voice voice']],
  [[ChatType.MediaAt], ['李小雨在动态中提到了你 text']],
  [[ChatType.Withdraw, ChatType.Withdraw], ['李小雨撤回了2条消息']],
  [[ChatType.StopSessionTopic], ['李小雨结束了话题模式']],
  [[ChatType.AIStandInSessionEnd], ['李小雨完成了AI分身聊天']],
  [[[ChatType.AIStandInSessionEnd, { content: standIn(true) }]], ['李小雨主动结束了AI分身聊天']],
  [
    [ChatType.Condition, 99 as ChatType],
    ['当前版本不支持显示该消息', '当前版本不支持显示该消息'],
  ],
])('messages are grouped and summed up, case %#', (samples, groups) => {
  expect(outline(samples)).toEqual(groups)
})

test('likes of two posts are two groups, and the user is 你', () => {
  const other = Object.assign(Object.create(posts.text) as typeof posts.text, { id: 'other' })
  const sender = me()
  expect(
    outline([
      [MediaLike, { sender }],
      [MediaLike, { sender, media: other }],
    ]),
  ).toEqual(Array(2).fill('你点赞了张三的动态'))
})

test('a group is split at a row, each half with its own summary', () => {
  expect(outline([Text, Text, Text], 1)).toEqual([
    '李小雨发送了1段文字 text',
    '李小雨发送了2段文字 text text',
  ])
})

test('every kind is understood, and a malformed message spoils only itself', () => {
  const unsupported = '当前版本不支持显示该消息'
  expect(allChatTypes.filter(type => outline([type])[0] === unsupported)).toEqual([
    ChatType.UnKnown,
    ChatType.Condition,
  ])
  expect(outline([Text, [Audio, { audio: undefined }], Text])).toEqual([
    '李小雨发送了1段文字 text',
    unsupported,
    '李小雨发送了1段文字 text',
  ])
})
