import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { changeGroup } from '../../../cache/groups/chat_group_check'
import { NotificationCache } from '../../../cache/conversations/notification_cache'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { UserRemarkCache } from '../../../cache/people/user_remark_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AIActorChangeEvent,
  AISpeakerResultEvent,
  EditAIStandInEvent,
  FriendModifyEvent,
  NewAIActorChatEvent,
  NewPushChatEvent,
  NewWithdrawChatEvent,
  PushConnectedEvent,
  RefreshAIStandInItemEvent,
  UpdateAISpeakerEvent,
  UpdateUnreadMessageNumEvent,
  UpdateUserInfoEvent,
} from '../../../eventbus/events'
import type { MemoryPhone } from '../../../host/memory/memory_phone'
import { createSpeaker } from '../../../manager/sound/create_speaker'
import { speakerChanges } from '../../../manager/settings/prefs_ai_speaker_setting'
import { chatSwitches, PrefsChatSetting } from '../../../manager/settings/prefs_chat_setting'
import { newMessage, sendMessage } from '../../../manager/messages/sending'
import { AISpeaker } from '../../../model/ai_speaker'
import { Chat } from '../../../model/chat'
import { ChatGroup } from '../../../model/chat_group'
import { ChatType } from '../../../model/enum/chat_type'
import { RelationType, SessionType } from '../../../model/enum/enums'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { AISpeakerResult } from '../../../model/job_result'
import { Notification } from '../../../model/notification'
import { Session } from '../../../model/session'
import { SimpleUser, User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { toLi } from '../../../testing/conversation'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import { pause } from '../../../utils/pause'
import { PreferenceData } from '../../../utils/preferences'
import { BottomMenuAction } from '../../../widget/dialogs/bottom_menu'
import { AISectionsState } from './ai_sections_state'
import { MessageListPageState } from './message_list_page_state'

let phone: MemoryPhone
let said: string[]
let screen: AnyPageState | undefined

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  PreferenceData.firstLaunchTime.setVal(100_999)
  said = hearMessages()
})
afterEach(() => {
  screen?.end()
  vi.restoreAllMocks()
})

/** From a person, or in the group "g" from a member. */
async function receive(from: string, createdAt: number, member?: SimpleUser) {
  const message = { id: from + createdAt, chatType: ChatType.Text, content: from, createdAt }
  const session = member
    ? {
        sessionId: from,
        sessionType: SessionType.Group,
        sender: member.toJson(),
        chatGroup: { id: from, name: '家', state: 1 },
      }
    : { sessionId: 'me', sessionType: SessionType.User, sender: { id: from, name: from } }
  await SessionCache.inertPushChat(Chat.fromJson({ ...message, ...session }))
  eventBus.fire(new NewPushChatEvent())
}

const notify = (createdAt: number) =>
  NotificationCache.insertOrUpdateNotifications([Notification.of({ id: 'notice', createdAt })])

async function openList(ids: string[]) {
  const list = (screen = new MessageListPageState().start())
  const shows = (wanted: string[]) =>
    expect.poll(() => list.sessions.map(row => row.sessionId)).toEqual(wanted)
  await shows(ids)
  return { list, shows }
}

test.each([
  ['at the first launch while there are none', 0, [], 'c b - a'],
  ['no lower than the first launch', 10, [], 'c b notice a'],
  ['below a conversation of the same second', 200, [], 'c notice b a'],
  ['below what is pinned, however old', 300, ['a'], 'a notice c b'],
  ['last when all is pinned', 300, ['a', 'b', 'c'], 'c b a notice'],
])('the row of the notifications stands %s', async (_, notifiedAt, pinned, order) => {
  for (const [from, time] of Object.entries({ a: 99, b: 100, c: 200 })) await receive(from, time)
  if (notifiedAt) await notify(notifiedAt)
  PreferenceData.saveChatSessionTopIds(pinned)
  PrefsChatSetting.loadChatSetting()
  const list = (screen = new MessageListPageState().start())
  await expect.poll(() => list.sessions.map(row => row.sessionId || '-').join(' ')).toBe(order)
})

test('a long list shows what is on top and the newest conversations before it has read all', async () => {
  const ids = Array.from({ length: 30 }, (_, index) => `friend${index}`)
  for (const [index, id] of ids.entries()) await receive(id, 900 - index)
  const top = ids.pop()!
  PreferenceData.saveChatSessionTopIds([top])
  PrefsChatSetting.loadChatSetting()
  const reading = vi.spyOn(SessionCache, 'getSessionsByIds')
  const { list } = await openList([top, ...ids.slice(0, 14), ''])
  expect(reading).toHaveBeenCalledOnce()
  await expect.poll(() => list.sessions.map(row => row.sessionId)).toEqual([top, ...ids, ''])
})

test('a message reads its own conversation alone, and the order is that of a full reading', async () => {
  const ids = Array.from({ length: 60 }, (_, index) => `friend${index}`)
  for (const id of ids) await receive(id, 300)
  const { shows } = await openList([...ids.toReversed(), ''])
  const reading = vi.spyOn(SessionCache, 'getSessionsByIds')
  await receive('friend7', 301)
  await receive('friend5', 300)
  await shows(['friend7', ...ids.filter(id => id !== 'friend7').toReversed(), ''])
  await delivered()
  expect(reading.mock.calls.flat(2).toSorted()).toEqual(['friend5', 'friend7'])
})

/** What the list shows each time that it is drawn until it rests: that takes longer than between two drawings. */
async function drawnWhile(list: MessageListPageState, act: () => unknown) {
  const drawn = new Set<Session[]>()
  list.drawWith(() => drawn.add(list.sessions))
  await act()
  await pause(500)
  return [...drawn]
}

test('a message to a group, of which two events tell, draws the list once', async () => {
  const li = SimpleUser.of({ id: 'li', name: '李四' })
  await ChatGroupCache.insertOrUpdate(ChatGroup.of({ id: 'g', name: '家', state: 1, memberIds: ['li'] }))
  await receive('g', 100, li)
  const { list } = await openList(['g', ''])
  await pause(500)
  const drawn = await drawnWhile(list, () => receive('g', 200, li))
  expect(drawn.map(([group]) => group!.updatedAt)).toEqual([200])
})

test('messages in many conversations draw the list once', async () => {
  const ids = Array.from({ length: 120 }, (_, index) => `friend${index}`)
  for (const id of ids) await receive(id, 100)
  const { list } = await openList([...ids.toReversed(), ''])
  await pause(500)
  const drawn = await drawnWhile(list, () => Promise.all(ids.map((id, index) => receive(id, 200 + index))))
  expect(drawn.map(rows => rows.filter(({ updatedAt }) => updatedAt >= 200).length)).toEqual([120])
})

test('whoever returns while much is to be read sees at once what he has read', async () => {
  const ids = Array.from({ length: 60 }, (_, index) => `friend${index}`)
  for (const id of ids) await receive(id, 100)
  const { list } = await openList([...ids.toReversed(), ''])
  await pause(500)
  list.didPushNext()
  eventBus.fire(new FriendModifyEvent([]))
  await ChatCache.readAllChats('friend3')
  const reading = vi.spyOn(SessionCache, 'getSessionsByIds')
  const before = list.sessions
  const drawn = new Promise<number>(resolve =>
    list.drawWith(() => list.sessions !== before && resolve(reading.mock.calls.length)),
  )
  list.didPopNext()
  expect(await drawn).toBe(1)
  expect(list.sessions.find(({ sessionId }) => sessionId === 'friend3')!.unreadMsgNum).toBe(0)
})

test('in front of the user, the list follows a switch that the server has taken and a message that has arrived there', async () => {
  answerRequests({ '/chat_setting/set_top': {} })
  for (const [index, id] of ['li', 'wang', 'zhao'].entries()) await receive(id, 100 + index)
  const { list, shows } = await openList(['zhao', 'wang', 'li', ''])
  await chatSwitches.top.change(true, 'wang')
  await shows(['wang', 'zhao', 'li', ''])
  const row = newMessage(Session.fromFriend(SimpleUser.of({ id: 'li' })), ChatType.Text, { createdAt: 99 })
  const chat = toLi('copy', { createdAt: 500 })
  await sendMessage(row, async () => Object.assign(new BaseResponse(0, '', {}), { chat }) as never)
  await shows(['wang', 'li', 'zhao', ''])
  expect(list.sessions[1]!.updatedAt).toBe(500)
})

test('a row that is hidden just before news is drawn stays hidden', async () => {
  await receive('li', 100)
  const { list } = await openList(['li', ''])
  await pause(500)
  const hiding = vi.spyOn(SessionCache, 'deleteSession')
  const drawn = await drawnWhile(list, async () => {
    const cancel = eventBus.on(UpdateUnreadMessageNumEvent, () => {
      cancel()
      void list.onHide(list.sessions[0]!)
    })
    await receive('wang', 200)
  })
  expect(hiding).toHaveBeenCalledWith('li')
  expect(drawn.map(rows => rows.map(({ sessionId }) => sessionId))).toEqual([[''], ['wang', '']])
})

test('what came before the list could hear of it is counted once its first rows stand', async () => {
  await receive('li', 100)
  let unread = 0
  const cancel = eventBus.on(UpdateUnreadMessageNumEvent, async () => {
    unread = await SessionCache.unreadSessionsMessageCount()
  })
  await openList(['li', ''])
  await expect.poll(() => unread).toBe(1)
  cancel()
})

const changes: Record<string, () => Promise<unknown>> = {
  'a message was recalled': async () => {
    await ChatCache.withdrawChats(['wang300'])
    eventBus.fire(new NewWithdrawChatEvent(['wang300']))
  },
  'a conversation was read': () => ChatCache.readAllChats('wang'),
  'its history was cleared': () => ChatCache.deleteAllChat('wang'),
  'its latest message was deleted': () => ChatCache.deleteChats('wang', ['wang300']),
  'a message was sent': async () => {
    await ChatCache.insertChat('li', toLi('晚安', { createdAt: 500 }))
    await SessionCache.insertOrUpdateSession('li', SessionType.User)
  },
  'a group got another name': () =>
    changeGroup(ChatGroup.of({ id: 'g' }), { apply: group => void (group.name = '新家') }),
  'a friend got a remark': () => UserRemarkCache.updateRemark('wang', '老王'),
  'a friend’s message to the group brought his new name': async () => {
    await receive('g', 250, SimpleUser.of({ id: 'wang', name: '王二' }))
  },
  'a profile told of a new name': async () => {
    const user = User.of({ id: 'wang', name: '王五' })
    await UserCache.insertOrUpdateUser(user, RelationType.Friend)
    eventBus.fire(new UpdateUserInfoEvent(user))
  },
  'a conversation was pinned': async () => {
    PreferenceData.saveChatSessionTopIds(['li'])
    PrefsChatSetting.loadChatSetting()
  },
}

test.each(Object.entries(changes))(
  'after %s, the list is as if it had just been opened',
  async (_, change) => {
    await UserCache.insertOrUpdateSimpleUsers([SimpleUser.of({ id: 'wang', name: 'wang' })], {
      relationship: RelationType.Friend,
    })
    await ChatGroupCache.insertOrUpdate(ChatGroup.of({ id: 'g', name: '家', state: 1, memberIds: ['wang'] }))
    await receive('li', 100)
    await receive('wang', 300)
    await receive('g', 200, SimpleUser.of({ id: 'wang', name: 'wang' }))
    const { list } = await openList(['wang', 'g', 'li', ''])
    const before = JSON.stringify(list.sessions)
    list.didPushNext()
    await change()
    await delivered()
    list.didPopNext()
    const opened = new MessageListPageState().start()
    await expect.poll(() => opened.sessions.length).toBe(4)
    opened.end()
    expect(JSON.stringify(opened.sessions)).not.toBe(before)
    await expect.poll(() => list.sessions).toEqual(opened.sessions)
  },
)

test('a name that changes while its row is first being read is shown', async () => {
  const { list } = await openList([''])
  const read = SessionCache.getSessionsByIds
  vi.spyOn(SessionCache, 'getSessionsByIds').mockImplementationOnce(async ids => {
    const rows = await read(ids)
    await UserCache.insertOrUpdateSimpleUser(SimpleUser.of({ id: 'li', name: '李四' }))
    await delivered()
    return rows
  })
  await receive('li', 100)
  await expect.poll(() => list.sessions[0]!.chatUser?.name).toBe('李四')
})

test('the sheet erases the conversation that it was opened for, though a push has moved the rows', async () => {
  await receive('li', 300)
  await receive('wang', 200)
  const { list, shows } = await openList(['li', 'wang', ''])
  const choosing = list.showSettings(list.sessions[0]!)
  await receive('wang', 400)
  await shows(['wang', 'li', ''])
  appNavigator.pop(BottomMenuAction.DeleteSession)
  await choosing
  await shows(['wang', ''])
  expect(await SessionCache.unreadSessionMessageCount('li')).toBe(0)
  expect(await SessionCache.unreadSessionMessageCount('wang')).toBe(2)
})

test('under another screen the list reads nothing, and catches up when that has gone', async () => {
  const { list, shows } = await openList([''])
  const reading = vi.spyOn(SessionCache, 'getSessionsByIds')
  list.didPushNext()
  await receive('li', 200)
  await delivered()
  expect(reading).not.toHaveBeenCalled()
  list.didPopNext()
  await shows(['li', ''])
  await receive('wang', 300)
  await shows(['wang', 'li', ''])
})

test('a conversation that is left while it is being marked as read has no unread messages', async () => {
  await receive('li', 200)
  const { list } = await openList(['li', ''])
  await pause(500)
  list.didPushNext()
  const marking = ChatCache.readAllChats('li')
  await Promise.resolve()
  list.didPopNext()
  await marking
  await expect.poll(() => list.sessions[0]!.unreadMsgNum).toBe(0)
})

test('notifications are marked unread and erased; their row stays', async () => {
  await notify(300)
  await NotificationCache.readNotificationByTypes([])
  const { list } = await openList(['notice'])
  await list.onMarkAsUnread(list.sessions[0]!)
  expect(list.sessions[0]!.unreadMsgNum).toBe(1)
  expect(await NotificationCache.getUnreadNotificationCountByTypes([])).toBe(1)
  await list.onDelete(list.sessions[0]!)
  await list.onMarkAsUnread(list.sessions[0]!)
  expect(list.sessions).toMatchObject([{ latestMsg: '暂无通知', unreadMsgNum: 0, updatedAt: 100 }])
  expect(said).toEqual(['暂无通知'])
})

test('the sections follow a stand-in that is made later, and only the recommended ones of the directory', async () => {
  let isSet = false
  const asked = answerRequests({
    '/stand_in/is_set_setting': () => isSet,
    '/stand_in/get_setting': { settings: { name: '小我' } },
    '/stand_in/get_users': { recommendUsers: [{ id: 'li' }] },
  })
  const sections = (screen = new AISectionsState().start())
  await expect.poll(() => sections.aiStandInUsers).toHaveLength(1)
  expect(asked.map(({ path }) => path)).not.toContain('/stand_in/get_setting')
  isSet = true
  eventBus.fire(new EditAIStandInEvent())
  eventBus.fire(new RefreshAIStandInItemEvent(AIStandInSelectType.UserChatedAIStandIn, []))
  await expect.poll(() => sections.settings?.name).toBe('小我')
  expect([sections.aiStandInUsers.length, said]).toEqual([1, []])
})

test.each([
  ['the phone is online again', () => [false, true].forEach(isOnline => phone.setOnline(isOnline))],
  ['the server takes a push connection again', () => eventBus.fire(new PushConnectedEvent())],
])('sections that found nobody fill up when %s', async (_, giveBack) => {
  let isSet: unknown = new BaseResponse(1000, '')
  const asked = answerRequests({
    '/stand_in/is_set_setting': () => isSet,
    '/stand_in/get_setting': { settings: { name: '小我' } },
  })
  const sections = (screen = new AISectionsState().start())
  await expect.poll(() => asked.length).toBeGreaterThan(0)
  isSet = true
  giveBack()
  await expect.poll(() => sections.settings?.name).toBe('小我')
})

test('what stood above the conversations stands there at the next start, with the chats that were begun meanwhile', async () => {
  const actor = { id: 'wang', name: '王老师' }
  const sessions: object[] = []
  const asked = answerRequests({
    '/actor/get_head_actors_recommend': { actors: [actor], sessions },
    '/stand_in/is_set_setting': true,
    '/stand_in/get_setting': { settings: { name: '小我' } },
  })
  const first = new AISectionsState().start()
  await expect.poll(() => first.actors).toHaveLength(1)
  sessions.push({ id: 's', actor, chat: { id: 'c', content: '你好' } })
  eventBus.fire(new NewAIActorChatEvent())
  await expect.poll(() => PreferenceData.aiSections.getValue()).toContain('你好')
  first.end()
  const requests = asked.length
  const next = (screen = new AISectionsState().start())
  expect([next.actors, next.actorSessions, next.settings]).toEqual([
    first.actors,
    first.actorSessions,
    first.settings,
  ])
  expect(asked).toHaveLength(requests)
})

test('an edited actor has its new name above the conversations', async () => {
  const answers = {
    '/actor/get_head_actors_recommend': { actors: [{ id: 'a', name: '小安' }], sessions: [] },
  }
  answerRequests(answers)
  const sections = (screen = new AISectionsState().start())
  await expect.poll(() => sections.actors[0]?.name).toBe('小安')
  answers['/actor/get_head_actors_recommend'].actors[0]!.name = '大安'
  eventBus.fire(new AIActorChangeEvent())
  await expect.poll(() => sections.actors[0]?.name).toBe('大安')
})

test('a renamed voice has its new name in the strip', async () => {
  answerRequests({
    '/speaker/get_latest_spks': {
      speakers: [
        { id: 'a', name: '小溪' },
        { id: 'b', name: '电台腔' },
      ].map(voice => ({ ...voice, audioList: [], audioResourceList: [] })),
    },
  })
  const sections = (screen = new AISectionsState().start())
  const names = () => sections.latestSpeakers.map(({ name }) => name)
  await expect.poll(names).toHaveLength(2)
  const renamed = AISpeaker.fromJson({ ...sections.latestSpeakers[1]!.toJson(), name: '夜航' })
  eventBus.fire(new UpdateAISpeakerEvent(renamed))
  await expect.poll(names).toEqual(['小溪', '夜航'])
})

test('a voice that is renamed while the strip is being loaded has its new name there', async () => {
  answerRequests({
    '/speaker/get_latest_spks'() {
      speakerChanges.note('a', { name: '夜航' })
      return { speakers: [AISpeaker.of({ id: 'a', name: '小溪' }).toJson()] }
    },
  })
  const sections = (screen = new AISectionsState().start())
  await expect.poll(() => sections.latestSpeakers.map(({ name }) => name)).toEqual(['夜航'])
})

test('one voice is cloned at a time, and joins the strip when the server has made it', async () => {
  const sections = (screen = new AISectionsState().start())
  answerRequests({ '/speaker/create_spk': new BaseResponse(5000, '忙') })
  await createSpeaker()
  expect(said).toEqual([expect.stringContaining('正在创建'), '忙'])
  const asked = answerRequests({
    '/speaker/create_spk': {},
    '/speaker/get_latest_spks': () => ({
      speakers: requests().map((_, index) => AISpeaker.of({ id: `voice${index}` }).toJson()),
    }),
  })
  const requests = () => asked.filter(({ path }) => path === '/speaker/create_spk')
  for (const count of [1, 2]) {
    await createSpeaker()
    await createSpeaker()
    eventBus.fire(new AISpeakerResultEvent(AISpeakerResult.of({})))
    await expect.poll(() => sections.latestSpeakers).toHaveLength(count)
  }
})
