import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NotificationCache } from '../../../cache/notification_cache'
import { SessionCache } from '../../../cache/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AISpeakerResultEvent,
  EditAIStandInEvent,
  NewAIActorChatEvent,
  NewPushChatEvent,
  PushConnectedEvent,
  RefreshAIStandInItemEvent,
  UpdateAISpeakerEvent,
} from '../../../eventbus/events'
import type { MemoryPhone } from '../../../host/memory/memory_phone'
import { createSpeaker } from '../../../manager/create_speaker'
import { AISpeaker } from '../../../model/ai_speaker'
import { Chat } from '../../../model/chat'
import { ChatType } from '../../../model/enum/chat_type'
import { SessionType } from '../../../model/enum/enums'
import { AIStandInSelectType } from '../../../model/enum/stand_in_select_type'
import { AISpeakerResult } from '../../../model/job_result'
import { Notification } from '../../../model/notification'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import { PreferenceData } from '../../../utils/preferences'
import { PrefsChatSetting } from '../../../utils/prefs_chat_setting'
import { BottomMenuAction } from '../../../widget/dialogs/bottom_menu'
import { AISectionsState } from './ai_sections_state'
import { readListRows } from './list_rows'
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

async function receive(from: string, createdAt: number) {
  const message = { id: from + createdAt, chatType: ChatType.Text, content: from, createdAt }
  const session = { sessionId: 'me', sessionType: SessionType.User, sender: { id: from, name: from } }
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
  expect((await readListRows()).map(row => row.sessionId || '-').join(' ')).toBe(order)
})

test('a long list shows what is on top and the newest conversations before it has read all', async () => {
  const ids = Array.from({ length: 30 }, (_, index) => `friend${index}`)
  for (const [index, id] of ids.entries()) await receive(id, 900 - index)
  PreferenceData.saveChatSessionTopIds([ids.at(-1)!])
  PrefsChatSetting.loadChatSetting()
  const all = vi.spyOn(SessionCache, 'getSessions').mockReturnValueOnce(new Promise(() => {}))
  const list = (screen = new MessageListPageState().start())
  await expect.poll(() => all.mock.calls.length).toBe(1)
  expect(list.sessions.slice(0, 12)).toEqual((await readListRows()).slice(0, 12))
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
  const reading = vi.spyOn(SessionCache, 'getSessions')
  list.didPushNext()
  await receive('li', 200)
  await delivered()
  expect(reading).not.toHaveBeenCalled()
  list.didPopNext()
  await shows(['li', ''])
  await receive('wang', 300)
  await shows(['wang', 'li', ''])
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

test('one voice is cloned at a time, and joins the strip when the server has made it', async () => {
  const sections = (screen = new AISectionsState().start())
  answerRequests({ '/speaker/create_spk': new BaseResponse(5000, '忙') })
  await createSpeaker()
  expect(said).toEqual(['忙'])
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
