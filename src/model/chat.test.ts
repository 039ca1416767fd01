import { afterEach, beforeEach, expect, test } from 'vitest'
import { account } from './account'
import { Chat, Media } from './chat'
import { ChatType } from './enum/chat_type'
import { mentionsIn } from './mentions'
import { User } from './user'

const me = User.of({ id: 'me', name: '我' })
const [zhang, li] = [
  { id: 'zhang', userType: 1, name: '张三', avatarThumbnail: '' },
  { id: 'li', userType: 1, name: '李四', avatarThumbnail: '' },
]
const group = { id: 'group', state: 1, nicknames: { zhang: '老张', li: '' } }

beforeEach(() => {
  account.loginUser = me
})
afterEach(() => {
  account.loginUser = undefined
  account.hideNicknameIds = []
})

const event = (chatType: ChatType, content: unknown, sender: object = zhang, more = {}) =>
  Chat.fromJson({
    sessionId: 'group',
    sessionType: 2,
    sender,
    chatGroup: group,
    chatType,
    content: typeof content === 'string' ? content : JSON.stringify(content),
    ...more,
  })

test.each<[string, Chat]>([
  ['你邀请老张、李四加入群聊', event(ChatType.InviteChatGroupMembers, [zhang, li], { id: 'me' })],
  ['老张将群主转让给你', event(ChatType.SetChatGroupLeader, me.toJson())],
  ['老张发布公告:“{”', event(ChatType.SetChatGroupAnnouncement, '{')],
  ['老张通过扫描李四生成的二维码加入群聊', event(ChatType.JoinChatGroupFromQRCodeChatContent, li)],
  ['老张通过扫描二维码加入群聊', event(ChatType.JoinChatGroupFromQRCodeChatContent, '')],
  [
    '通过扫描二维码加入群聊',
    event(ChatType.JoinChatGroupFromQRCodeChatContent, li, zhang, { chatGroup: '' }),
  ],
  ['张三发起了话题模式', event(ChatType.StartSessionTopic, 'not JSON')],
  ['当前版本不支持查看该消息', event(ChatType.InviteChatGroupMembers, 'not JSON')],
  ['当前版本不支持查看该消息', event(ChatType.SetChatGroupLeader, [zhang])],
  ['当前版本不支持查看该消息', event(40 as ChatType, 'from a later version')],
  ['语音:「未识别到语音内容」', event(ChatType.Audio, '')],
])('the list shows "%s"', (preview, chat) => {
  expect(chat.chatContent).toBe(preview)
})

test('a group that hides nicknames shows names', () => {
  account.hideNicknameIds = ['group']
  expect(event(ChatType.DissolutionChatGroup, '').chatContent).toBe('张三解散了群聊')
})

test('a one-to-one message belongs to the other person, and to nobody else', () => {
  const between = (sender: string, receiver: string) =>
    Chat.fromJson({
      sessionId: receiver,
      sessionType: 1,
      sender: { id: sender },
      chatUser: { id: receiver },
    })
  expect(between('me', 'zhang').getSessionId()).toBe('zhang')
  expect(between('zhang', 'me').getSessionId()).toBe('zhang')
  expect(between('zhang', 'me').isValidChatMessage).toBe(true)
  expect(between('me', 'me').isValidChatMessage).toBe(false)
  expect(between('zhang', 'li').isValidChatMessage).toBe(false)
  account.loginUser = undefined
  expect(between('zhang', 'me').isValidChatMessage).toBe(false)
  expect(Chat.fromJson({ sessionType: 1 }).isValidChatMessage).toBe(false)
})

test('of names that begin alike, only the written one is mentioned', () => {
  const names = new Map([
    ['a', '张三'],
    ['b', '张三丰'],
    ['c', 'C++ (x)'],
    ['d', ''],
  ])
  const text = '@张三丰和@C++ (x)，还有@'
  expect(Chat.getSplitAtStrs(names, text)).toEqual(['', '@张三丰', '和', '@C++ (x)', '，还有@'])
  expect([...mentionsIn(names, text).keys()]).toEqual(['b', 'c'])
  expect(Chat.getSplitAtStrs(new Map([['d', '']]), text)).toEqual([text])
  for (const atUsers of ['', 'not JSON', '[1]', '{"a":1}'])
    expect(Chat.of({ atUsers }).getAtUserMap().size).toBe(0)
})

test('a message comes back from its JSON with all it carries', () => {
  const audio = { id: 'voice', audioPath: 'd/voice.mp3', duration: 1, asrContent: '你好' }
  const comment = { id: 'comment', sender: li, audio }
  const chat = Chat.fromJson({
    id: 'chat',
    sender: zhang,
    audio,
    video: { id: 'video', width: 3 },
    image: '',
    chatGroup: group,
    media: {
      id: 'post',
      user: li,
      albumPaths: [{ largePath: 'l' }],
      permissionType: 6,
      likeUsers: '',
      chats: [comment],
    },
  })
  expect(chat.media?.chats[0]?.audio?.asrContent).toBe('你好')
  expect(chat.media?.permissionType).toBe(0)
  expect(chat.image).toBeUndefined()
  expect(Chat.fromJson(JSON.parse(JSON.stringify(chat.toJson())))).toEqual(chat)
  expect(Chat.fromJson({ audio: { id: 'voice', audioPath: '' } }).audio).toBeUndefined()
  expect(() => Media.fromJson({ id: 'post' })).toThrow('user')
})
