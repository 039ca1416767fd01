import { afterEach, beforeEach, expect, test } from 'vitest'
import { account } from './account'
import { ChatGroup } from './chat_group'
import { ChatData } from './chat_data'
import { Chat } from './chat'
import { Notification } from './notification'
import { Session } from './session'
import { User } from './user'

beforeEach(() => {
  account.loginUser = User.of({ id: 'me', name: '我' })
})
afterEach(() => {
  account.loginUser = undefined
})

const zhang = { id: 'zhang', name: '张三' }
const me = { id: 'me', name: '我' }

test.each<[string, number, unknown]>([
  ['@张三申请添加你为好友', 1, { requestUser: zhang }],
  [
    '@张三邀请你、@李四加入群聊“家”',
    2,
    { requestUser: zhang, chatGroup: { name: '家' }, invitees: [me, { name: '李四' }] },
  ],
  [
    '你通过扫描你生成的二维码申请加入群聊“家”',
    3,
    { requestUser: me, qrcodeGenerateUser: me, chatGroup: { name: '家' } },
  ],
  ['更新:有新功能', 6, { user: me, title: '更新', description: '有新功能' }],
  ['AI语音机器人:小美生成好啦', 7, { speaker: { name: '小美' } }],
  ['当前版本不支持查看该消息', 1, {}],
  ['当前版本不支持查看该消息', 1, 'not JSON'],
  ['当前版本不支持查看该消息', 9, { requestUser: zhang }],
])('the notification row shows "%s"', (preview, notificationType, content) => {
  const notification = Notification.of({
    id: 'n',
    notificationType,
    content: typeof content === 'string' ? content : JSON.stringify(content),
    createdAt: 5,
  })
  expect(Session.fromNotification(notification, 3)).toMatchObject({
    sessionId: 'n',
    sessionType: 3,
    latestMsg: preview,
    unreadMsgNum: 3,
    updatedAt: 5,
  })
})

test('a group is named by remark, name or members, and alive until dissolved or left', () => {
  const group = ChatGroup.fromDetailResponse({
    id: 'g',
    state: 1,
    memberIds: ['old'],
    members: [zhang, me],
    managerIds: ['zhang'],
    headerMembers: [zhang, me],
  })
  expect(group.memberIds).toEqual(['zhang', 'me'])
  expect(group.managers.map(({ id }) => id)).toEqual(['zhang'])
  expect(group.displayName).toBe('张三、我')
  group.name = '家'
  expect(group.displayName).toBe('家')
  account.chatGroupRemarks.set('g', '老家')
  expect(group.displayName).toBe('老家')
  account.chatGroupRemarks.clear()

  const session = Session.fromChatGroup(group)
  expect(session.isChatGroupAlive && session.isChatGroupMember).toBe(true)
  group.state = 2
  expect(session.isChatGroupAlive).toBe(false)
})

test('the list names who wrote into a group, by nickname', () => {
  const group = ChatGroup.fromJson({ id: 'g', nicknames: { zhang: '老张', li: '' } })
  const prefix = (senderId: string, chatType: number, sessionType = 2) =>
    ChatData.message(
      Chat.fromJson({ sender: { id: senderId, name: '某人' }, chatType, sessionType }),
    ).chatContentPrefix(group)
  expect(prefix('zhang', 5)).toBe('老张:')
  expect(prefix('li', 17)).toBe('某人:')
  expect(prefix('zhang', 19)).toBe('')
  expect(prefix('zhang', 5, 1)).toBe('')
})
