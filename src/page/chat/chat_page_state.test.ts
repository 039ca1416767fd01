import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../cache/groups/chat_group_cache'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { SessionCache } from '../../cache/conversations/session_cache'
import { eventBus } from '../../eventbus/event_bus'
import {
  AppLifecycleStateChangeEvent,
  ChatGroupUpdateEvent,
  ChatPlayerLeftEvent,
  DeleteAllChatsEvent,
  NewPushChatEvent,
  NewWithdrawChatEvent,
  SelectedPicturesEvent,
} from '../../eventbus/events'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { addTextChat } from '../../manager/messages/send_chat'
import { newMessage, sendMessage } from '../../manager/messages/sending'
import { chatSwitches } from '../../manager/settings/prefs_chat_setting'
import { ChatData, ChatDataState } from '../../model/chat_data'
import { ChatGroup } from '../../model/chat_group'
import { ChatType } from '../../model/enum/chat_type'
import { EditMenuType } from '../../model/enum/edit_menu_type'
import { Session } from '../../model/session'
import { SimpleUser } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { fromLi, outline, storeNumbered, toLi, withLi } from '../../testing/conversation'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { eventsDelivered, until } from '../../testing/waiting'
import { DeviceInfo } from '../../utils/device_info'
import { ChatPageState } from './chat_page_state'
import { actOn, menuOf } from './message_menu'
import { SetChatGroupNamePageState } from './setting/group_field_states'

const topicCheck = '/topic/check_session_topic_mode'
const now = () => Math.floor(Date.now() / 1000)

let phone: MemoryPhone
let said: string[]
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>
let isOnTop: boolean
const screens: ChatPageState[] = []

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  phone.methods.set('audio player stop', () => {})
  said = hearMessages()
  answers = { [topicCheck]: { is_on_topic_mode: false } }
  asked = answerRequests(answers)
  isOnTop = true
  vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
})
afterEach(() => {
  for (const screen of screens.splice(0)) screen.end()
  vi.restoreAllMocks()
})

/** With a list that shows ten rows. */
async function open(session = withLi()) {
  const screen = new ChatPageState().start({ session }, undefined, () => isOnTop)
  screens.push(screen)
  const list = {
    isAtEnd: true,
    scrollToEnd: vi.fn<() => Promise<void>>(),
    jumpToEnd: async () => {},
    scrollTo: vi.fn<(row: ChatData) => Promise<void>>(),
    jumpTo: async () => {},
    topRow: async () => screen.timeline.rows.at(-10),
    hasReached: (row: ChatData) => screen.timeline.rows.slice(-9).some(({ rowId }) => rowId === row.rowId),
  }
  screen.list = list
  await until(() => asked.some(({ path }) => path === topicCheck))
  await delivered()
  return { screen, list, tips: screen.tips, shown: () => outline(screen.timeline.shown.rows).join(' ') }
}

async function push(...ids: string[]) {
  for (const id of ids) await ChatCache.insertPushChat(fromLi(id))
  eventBus.fire(new NewPushChatEvent())
  await delivered()
}
const unread = () => ChatCache.getUnreadChatsCount('li')
const mentions =
  (...numbers: number[]) =>
  (number: number) =>
    numbers.includes(number) ? { atUsers: '{"me":"我"}' } : {}

test('no badge leads to a mention that has been recalled', async () => {
  await storeNumbered(30, { unread: 20, fields: mentions(12, 15) })
  const { tips } = await open()
  eventBus.fire(new NewWithdrawChatEvent(['15']))
  await eventsDelivered()
  expect(tips.unreadAtChats.map(({ chat }) => chat.id)).toEqual(['12'])
})

test('the store tells what is unread, and the badges lead there: to mentions from the newest on', async () => {
  await storeNumbered(300, { unread: 200, fields: mentions(20, 150, 280) })
  const { tips, list, shown } = await open()
  expect([tips.unreadAboveCount, tips.unreadAtChats.length, await unread()]).toEqual([192, 2, 0])

  await tips.toMention()
  await tips.toMention()
  expect([tips.highlightedChat?.chat.id, tips.unreadAtChats]).toEqual(['150', []])
  expect(shown()).toContain('149 150 151')
  tips.followView()
  expect(tips.highlightedChat).toBeDefined()
  tips.followUser()
  expect(tips.highlightedChat).toBeUndefined()

  await tips.toFirstUnread()
  await tips.toFirstUnread()
  expect(shown().match(/\d+ — 上次浏览到这里 — \d+/g)).toEqual(['99 — 上次浏览到这里 — 100'])
  expect(outline(list.scrollTo.mock.calls.flat())).toEqual(['280', '150', '100', '100'])
})

test('unread messages that fit the screen need no badge, and the player begins with those that it hasn’t reached', async () => {
  await storeNumbered(30, { unread: 3 })
  const { screen, tips } = await open()
  expect(tips.unreadAboveCount).toBe(0)
  const row = (id: string) => screen.timeline.find(id)!
  /** Where it begins, when it's left at `next`. */
  async function play(next?: string) {
    screen.toPlayer()
    const { chatData } = vi.mocked(appNavigator).push.mock.lastCall![1] as { chatData: ChatRow }
    eventBus.fire(new ChatPlayerLeftEvent('li', chatData, next === undefined ? undefined : row(next)))
    await delivered()
    return chatData.chat.id
  }
  // Before the last one the user skipped back.
  expect([await play('28'), await play('20'), await play(), await play()]).toEqual(['27', '28', '28', '29'])

  screen.didPushNext()
  await push('a', 'b')
  expect([await play('b'), await play()]).toEqual(['a', 'b'])
})

test('a player that is opened before the unread messages have been counted leaves no badge for them', async () => {
  await storeNumbered(30, { unread: 20 })
  vi.spyOn(ChatCache, 'countBetweenChatData').mockImplementationOnce(async () => {
    screens[0]!.toPlayer()
    return 11
  })
  const { screen, tips } = await open()
  eventBus.fire(new ChatPlayerLeftEvent('li', screen.timeline.find('10')!, undefined))
  await delivered()
  expect([tips.firstUnreadChat, tips.unreadAboveCount]).toEqual([undefined, 0])
})

test('new messages are read at the end, and counted while the user is further up or elsewhere', async () => {
  const { screen, list, tips, shown } = await open()
  await push('a')
  expect([await unread(), list.scrollToEnd.mock.calls.length]).toEqual([0, 1])
  await push('a')
  expect([await unread(), shown()]).toEqual([0, 'a'])

  screen.didPushNext()
  await push('b')
  list.isAtEnd = false
  screen.didPopNext()
  await push('c', 'd')
  expect([tips.newChats.length, await unread(), list.scrollToEnd.mock.calls.length]).toEqual([3, 3, 1])
  await tips.toNewChats()
  expect([shown(), tips.newChats, await unread()]).toEqual(['a — 以下是新的消息 — b c d', [], 0])

  await push('e')
  list.isAtEnd = true
  tips.followView()
  await delivered()
  expect([tips.newChats, await unread()]).toEqual([[], 0])

  vi.stubGlobal('document', { hidden: true })
  await push('f')
  vi.unstubAllGlobals()
  expect([tips.newChats.length, await unread()]).toEqual([1, 1])
  eventBus.fire(new AppLifecycleStateChangeEvent('resumed'))
  await delivered()
  expect([tips.newChats, await unread()]).toEqual([[], 0])
})

test('a badge leads to its message though another one arrives at that moment, which isn’t taken for read', async () => {
  await storeNumbered(300, { unread: 200 })
  const { tips, list, shown } = await open()
  const read = ChatCache.getChatsArrivedAfter
  vi.spyOn(ChatCache, 'getChatsArrivedAfter').mockImplementationOnce(async (...asked) => {
    await tips.toFirstUnread()
    return read(...asked)
  })
  await push('new')
  expect([list.scrollToEnd.mock.calls, tips.newChats.length, await unread()]).toEqual([[], 1, 1])
  expect(shown()).toContain('— 100 101')
})

test('deleted messages leave store, list and badges', async () => {
  await storeNumbered(40, { unread: 30, fields: mentions(12) })
  const { screen, tips, shown } = await open()
  screen.selection.begin()
  await screen.deleteSelectedChats()
  expect([said, screen.bottomBar]).toEqual([['请选择需要删除的消息'], 'delete'])
  for (const id of ['10', '11', '12', '11']) screen.selection.toggle(screen.timeline.find(id)!)
  await screen.deleteSelectedChats()
  expect(shown()).toContain(' 9 11 13 ')
  expect([await ChatCache.isChatExist('12'), screen.bottomBar]).toEqual([false, 'actions'])
  expect([tips.firstUnreadChat, tips.unreadAboveCount, tips.unreadAtChats]).toEqual([undefined, 0, []])
})

test('a cleared history empties only its own conversation', async () => {
  await storeNumbered(100, { unread: 80, fields: mentions(30) })
  const { screen, tips, shown } = await open()
  const before = shown()
  eventBus.fire(new DeleteAllChatsEvent())
  await delivered()
  expect([shown(), tips.unreadAtChats.length]).toEqual([before, 1])

  await ChatCache.deleteAllChat('li')
  eventBus.fire(new DeleteAllChatsEvent())
  await delivered()
  screen.toPlayer()
  expect([shown(), tips.unreadAboveCount, tips.unreadAtChats, said]).toEqual([
    '',
    0,
    [],
    ['没有聊天记录，对话无法播放'],
  ])
  await push('next')
  expect(shown()).toBe('next')
})

test('what another screen sends appears here while it is on its way, once', async () => {
  let reply = () => {}
  const waiting = new Promise<void>(resolve => (reply = resolve))
  answers['/user/get_publish_permission'] = { requestId: 'r', basePath: '', token: {} }
  answers['/chat/add_text_chat'] = () =>
    waiting.then(() => ({ chat: toLi('copy', { createdAt: now() }).toJson() }))
  const { screen, shown } = await open()
  const sending = addTextChat(withLi(), '你好', () => {})
  await expect.poll(() => screen.timeline.messages).toMatchObject([{ state: ChatDataState.Sending }])
  reply()
  await sending
  await expect.poll(shown).toBe('copy')
})

test('a video that was long on its way stands where it has arrived, however much was written meanwhile', async () => {
  let arrive = () => {}
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  const row = newMessage(withLi(), ChatType.Video, { createdAt: 1 })
  const sending = sendMessage(row, async () => {
    await arrival
    return Object.assign(new BaseResponse(0, '', {}), { chat: toLi('video', { createdAt: 2000 }) }) as never
  })
  await until(() => ChatCache.isChatExist(row.chat.id))
  await storeNumbered(60)
  const { screen, list } = await open()
  expect(screen.timeline.find(row.chat.id)).toBeUndefined()
  arrive()
  await sending
  await delivered()
  expect(screen.timeline.messages.at(-1)!.chat.id).toBe('video')
  expect(list.scrollToEnd).toHaveBeenCalledOnce()
})

test('a picture goes only to the conversation that asked for it last, and nothing opens without leave', async () => {
  await DeviceInfo.init()
  phone.setOnline(false)
  phone.methods.set('quorbel/oss getImageInfo', () => ({ width: 4, height: 3, size: 9 }))
  phone.methods.set('quorbel/oss getResizedImage', async args => {
    await phone.files.write((args as { outputPath: string }).outputPath, new Uint8Array(1))
    return true
  })
  const below = await open()
  const above = await open(Session.fromFriend(SimpleUser.of({ id: 'wang' })))
  phone.methods.set('permissions status', () => 'prompt')
  phone.methods.set('permissions request', () => false)
  await below.screen.toPhotoSelector()
  expect(vi.mocked(appNavigator).push.mock.calls).toEqual([])

  phone.methods.set('permissions status', () => 'granted')
  await below.screen.toPhotoSelector()
  await above.screen.toPhotoSelector()
  eventBus.fire(new SelectedPicturesEvent(['/picture']))
  await expect.poll(() => above.screen.timeline.messages[0]?.state).toBe(ChatDataState.Failed)
  expect(await ChatCache.getLatestChat('li')).toBeUndefined()
})

test('an upload’s progress reaches its row', async () => {
  await ChatCache.insertChat('li', toLi('own', { createdAt: now() }))
  const { screen } = await open()
  for (const chatId of ['own', 'unknown'])
    phone.emit('quorbel/oss/oss_event', { chatId, type: 'videoUpload', progress: 30 })
  await delivered()
  expect(screen.timeline.find('own')).toMatchObject({ videoUploadProgress: 30, imageUploadProgress: 0 })
})

test('a running topic opens only over the conversation itself; its bar says when it is over', async () => {
  answers[topicCheck] = {
    is_on_topic_mode: true,
    topic: { id: 't', sessionId: 'me', targetUserId: 'li', sessionType: 1 },
  }
  isOnTop = false
  const { topicMode, session } = (await open()).screen
  expect([topicMode.isOn, vi.mocked(appNavigator).push.mock.calls]).toEqual([true, []])
  isOnTop = true
  await topicMode.join()
  expect(vi.mocked(appNavigator).push.mock.calls).toEqual([['/topicPlayer', { session, topicId: 't' }]])
  answers[topicCheck] = { is_on_topic_mode: false }
  await topicMode.join()
  expect([topicMode.isOn, said]).toEqual([false, ['话题模式已关闭']])
})

test('nothing can be sent to a group once the user is out of it', async () => {
  const group = ChatGroup.of({ id: 'g', state: 1, memberIds: ['li', 'me'] })
  await ChatGroupCache.insertOrUpdate(group)
  const { screen } = await open(Session.fromChatGroup(group))
  expect(screen.bottomBar).toBe('actions')
  await ChatGroupCache.insertOrUpdate(ChatGroup.of({ id: 'g', state: 1, memberIds: ['li'] }))
  eventBus.fire(new ChatGroupUpdateEvent('g'))
  await expect.poll(() => screen.bottomBar).toBe('none')

  // The topic that began meanwhile was told only to the members.
  answers[topicCheck] = { is_on_topic_mode: true }
  await ChatGroupCache.insertOrUpdate(group)
  eventBus.fire(new ChatGroupUpdateEvent('g'))
  await expect.poll(() => [screen.bottomBar, screen.topicMode.isOn]).toEqual(['actions', true])
})

test('who is shut out of a group by mistake can write again once its conversation is opened', async () => {
  const group = ChatGroup.of({ id: 'g', state: 1, memberIds: ['li'], membersVersion: '1' })
  await ChatGroupCache.insertOrUpdate(group)
  answers['/chat_group/get_modify_members'] = {
    addMembers: [{ id: 'me' }],
    removeMemberIds: [],
    membersVersion: '1',
  }
  const { screen } = await open(Session.fromChatGroup(group))
  await expect.poll(() => screen.bottomBar).toBe('actions')
})

test('a new name reaches the title: a friend’s with his message, as his older ones, a group’s until it is refused', async () => {
  const write = (id: string, name: string) =>
    SessionCache.inertPushChat(fromLi(id, { sender: { id: 'li', name } }))
  await write('1', '李四')
  const { screen } = await open()
  await write('2', '李新')
  eventBus.fire(new NewPushChatEvent())
  const names = () => [screen.session.chatUser, ...screen.timeline.messages.map(({ chat }) => chat.sender)]
  await expect.poll(() => names().map(user => user!.name)).toEqual(['李新', '李新', '李新'])
  // Its row was drawn before that message came.
  const { screen: openedByOldRow } = await open(withLi())
  await expect.poll(() => openedByOldRow.session.chatUser!.name).toBe('李新')

  const group = ChatGroup.of({ id: 'g', name: '家', state: 1, memberIds: ['li', 'me'] })
  await ChatGroupCache.insertOrUpdate(group)
  const { session } = (await open(Session.fromChatGroup(group))).screen
  let refuse = () => {}
  answers['/chat_group/set_name'] = () =>
    new Promise(reply => (refuse = () => reply(new BaseResponse(6000, '不行'))))
  const editor = startScreen(new SetChatGroupNamePageState(), { chatGroup: group })
  editor.text = '读书会'
  void editor.finish()
  await expect.poll(() => session.chatGroup!.name).toBe('读书会')
  refuse()
  await expect.poll(() => session.chatGroup!.name).toBe('家')
})

test('members lose their nicknames though the reply to that was lost', async () => {
  const group = ChatGroup.of({
    id: 'g',
    state: 1,
    memberIds: ['li', 'me'],
    nicknames: new Map([['li', '阿李']]),
  })
  await ChatGroupCache.insertOrUpdate(group)
  const { screen } = await open(Session.fromChatGroup(group))
  const li = SimpleUser.of({ id: 'li', name: '李四' })
  let drawn = ''
  screen.drawWith(() => (drawn = screen.session.chatGroup!.memberDisplayName(li)))
  for (const list of ['hide_nickname', 'do_not_disturb', 'top'])
    answers[`/chat_setting/get_${list}`] = { sessionIds: ['g'] }
  answers['/chat_setting/hide_nickname'] = HttpErrorResponse.unexpected
  await chatSwitches.hideNickname.change(true, 'g')
  await expect.poll(() => drawn).toBe('李四')
})

const { Sent, Sending, Failed } = ChatDataState
const alive = { createdAt: now(), expiration: 3600 }

test.each([
  [toLi('own text', alive), Sent, 'Copy Multiple Collection Delete Withdraw'],
  [fromLi('her picture', { ...alive, chatType: ChatType.Image }), Sent, 'Multiple Collection Delete'],
  [toLi('expired voice', { chatType: ChatType.Audio }), Sent, 'Multiple Delete'],
  [toLi('failed text', alive), Failed, 'Copy Multiple Delete'],
  [toLi('text on its way', alive), Sending, 'Copy'],
  [toLi('voice on its way', { ...alive, chatType: ChatType.Audio }), Sending, ''],
  [toLi('recalled', { ...alive, chatType: ChatType.Withdraw }), Sent, 'Multiple Delete'],
  [fromLi('system', { ...alive, chatType: ChatType.System }), Sent, 'Multiple'],
  [fromLi('of a later version', { ...alive, chatType: 99 }), Sent, ''],
])('the menu of $id', (chat, state, menu) => {
  const actions = menuOf(ChatData.message(chat, state))
  expect(actions.map(action => EditMenuType[action]).join(' ')).toBe(menu)
})

test('a message is recalled only in time and when the server agrees', async () => {
  await ChatCache.insertPushChat(toLi('old'))
  await ChatCache.insertPushChat(toLi('new', alive))
  const { screen } = await open()
  const recall = async (id: string) => {
    await actOn(screen, screen.timeline.find(id)!, EditMenuType.Withdraw)
    await delivered()
    return [screen.timeline.find(id)!.chat.chatType === ChatType.Withdraw, await ChatCache.isChatWithdraw(id)]
  }
  answers['/chat/withdraw_chat'] = new BaseResponse(7, '不行')
  expect(await recall('new')).toEqual([false, false])
  answers['/chat/withdraw_chat'] = {}
  expect(await recall('old')).toEqual([false, false])
  expect(await recall('new')).toEqual([true, true])
  expect(said).toEqual(['不行', '过期消息无法撤回'])
})
