import { beforeEach, expect, test, vi } from 'vitest'
import { SessionCache } from '../../cache/conversations/session_cache'
import { installPhone } from '../../channel/phone'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { eventBus } from '../../eventbus/event_bus'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { Chat } from '../../model/chat'
import { ChatGroup } from '../../model/chat_group'
import { ChatType } from '../../model/enum/chat_type'
import { SessionType } from '../../model/enum/enums'
import { Session } from '../../model/session'
import { SimpleUser, User } from '../../model/user'
import { eventsDelivered } from '../../testing/waiting'
import { installMessenger } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { NotificationManager, NotificationMode } from './notification_manager'

const me = User.of({ id: 'me', name: '我' })
const friend = SimpleUser.of({ id: 'friend', name: '张三' })
const message = (values: Partial<Chat> = {}) =>
  Chat.of({
    id: 'm1',
    sessionId: 'me',
    sessionType: SessionType.User,
    sender: friend,
    chatUser: SimpleUser.of({ id: 'me' }),
    chatType: ChatType.Text,
    content: '你好',
    ...values,
  })

const told: unknown[] = []

beforeEach(() => {
  const phone = new MemoryPhone()
  installPhone(phone)
  phone.methods.set('notifications show', notice => {
    const { title, body } = notice as { title: string; body: string }
    told.push([title, body])
  })
  phone.methods.set('notifications cancel', notice => told.push(notice))
  account.loginUser = me
  told.length = 0
  installMessenger({
    showSnackBar() {},
    showToast() {},
    showInnerChatNotification: session => void told.push(session.sessionId),
  })
  vi.spyOn(SessionCache, 'querySessionById').mockImplementation(async sessionId => Session.of({ sessionId }))
})

const chatWith = (sessionId: string) => ({ name: '/chat', args: { session: Session.of({ sessionId }) } })

test.each([
  ['on the home screen', { name: '/home' }, []],
  ['in its conversation', chatWith('friend'), []],
  ['in another conversation', chatWith('other'), ['friend']],
  ['on any other screen', undefined, ['friend']],
])('in front, %s', async (_, route, expected) => {
  NotificationManager.notificationType = NotificationMode.Inner
  NotificationManager.currentRouteSettings = route
  await NotificationManager.showLocalChatNotification(message())
  expect(told).toEqual(expected)
  PreferenceData.showInAppNotification.setVal(false)
  await NotificationManager.showLocalChatNotification(message())
  expect(told).toEqual(expected)
})

const chatGroup = ChatGroup.of({ id: 'g', name: '周末' })
const inGroup = { sessionId: 'g', sessionType: SessionType.Group, chatGroup }

test.each([
  ['stays', NotificationMode.Inner, 'g'],
  ['leaves the app meanwhile', NotificationMode.System, ['周末', '张三：你好']],
])(
  'the first message of a group is announced once the group has been fetched, if one %s',
  async (_, mode, expected) => {
    NotificationManager.notificationType = NotificationMode.Inner
    NotificationManager.currentRouteSettings = undefined
    let isStored = false
    vi.spyOn(SessionCache, 'groupChecked').mockImplementation(async () => {
      isStored = true
      NotificationManager.notificationType = mode
    })
    vi.spyOn(SessionCache, 'querySessionById').mockImplementation(async sessionId =>
      isStored ? Session.of({ sessionId }) : undefined,
    )
    await NotificationManager.showLocalChatNotification(message(inGroup))
    expect(told).toEqual([expected])
  },
)

test('of a burst of messages the last one has a banner, and few others do', async () => {
  NotificationManager.notificationType = NotificationMode.Inner
  NotificationManager.currentRouteSettings = undefined
  const senders = Array.from({ length: 100 }, (_, index) => SimpleUser.of({ id: `${index}` }))
  await Promise.all(senders.map(sender => NotificationManager.showLocalChatNotification(message({ sender }))))
  expect(told).toEqual(['0', '99'])
})

test('a message that is recalled is announced no more', async () => {
  NotificationManager.notificationType = NotificationMode.System
  let answer = (_session: Session) => {}
  const nameless = { ...inGroup, chatGroup: ChatGroup.of({ id: 'g' }) }
  vi.spyOn(SessionCache, 'querySessionById').mockReturnValue(new Promise(resolve => (answer = resolve)))
  await NotificationManager.showLocalChatNotification(message())
  const showing = NotificationManager.showLocalChatNotification(message({ ...nameless, id: 'm2' }))
  eventBus.fire(new NewWithdrawChatEvent(['m1', 'm2', 'unknown']))
  await eventsDelivered()
  answer(Session.fromChatGroup(chatGroup))
  await showing
  expect(told).toEqual([['张三', '你好'], { payload: 'm1' }, { payload: 'm2' }])
})

test('in the background, a group without a name is called by its members', async () => {
  NotificationManager.notificationType = NotificationMode.System
  const group = ChatGroup.of({ id: 'g', headerMembers: [friend, SimpleUser.fromUser(me)] })
  vi.spyOn(SessionCache, 'querySessionById').mockResolvedValue(Session.fromChatGroup(group))
  await NotificationManager.showLocalChatNotification(
    message({ ...inGroup, chatGroup: ChatGroup.of({ id: 'g' }) }),
  )
  expect(told).toEqual([['张三、我', '张三：你好']])
})

test.each([
  ['a message', message(), [['张三', '你好']]],
  ['a group message', message(inGroup), [['周末', '张三：你好']]],
  [
    'news of a group',
    message({ ...inGroup, chatType: ChatType.SetChatGroupName, content: '爬山' }),
    [['周末', '张三修改群名为“爬山”']],
  ],
  ['an empty group message', message({ ...inGroup, content: '' }), []],
  ['one of my own', message({ sender: SimpleUser.of({ id: 'me' }), chatUser: friend }), []],
  ['no conversation', message({ sessionType: SessionType.Notification }), []],
])('in the background, %s', async (_, chat, expected) => {
  NotificationManager.notificationType = NotificationMode.System
  NotificationManager.currentRouteSettings = chatWith('friend')
  await NotificationManager.showLocalChatNotification(chat)
  expect(told).toEqual(expected)
})
