import { beforeEach, expect, test } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { AudioStateChangeEvent, ChatEvent, ChatRemoveEvent } from '../../../eventbus/events'
import { newMessage, sendMessage } from '../../../manager/messages/sending'
import '../../../manager/messages/voice_marks'
import { ChatDataState } from '../../../model/chat_data'
import { nowInSeconds } from '../../../model/time'
import { ChatType } from '../../../model/enum/chat_type'
import { PageState } from '../../../navigation/page_state'
import { newPhone, signIn } from '../../../testing/account'
import { fromLi, outline, storedChats, storeNumbered, toLi, withLi } from '../../../testing/conversation'
import { delivered } from '../../../testing/delivery'
import { ChatTimeline } from './chat_timeline'

class Screen extends PageState {}

let timeline: ChatTimeline
const shown = () => outline(timeline.rows).join(' ')
const numbers = () => timeline.messages.map(({ chat }) => Number(chat.id))
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index)
const push = (id: string, fields = {}) => ChatCache.insertPushChat(fromLi(id, fields))
const stored = (id: string) => ChatCache.queryChatDataByChatId('li', id)

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  const screen = new Screen().start()
  timeline = new ChatTimeline(screen, 'li')
  return () => screen.end()
})

test('a time stands above the newest message of each run, and new messages get none', async () => {
  for (const [id, createdAt] of Object.entries({ a: 1000, b: 1601, c: 2201 })) await push(id, { createdAt })
  await timeline.open()
  await push('d', { createdAt: 9000 })
  await timeline.loadArrivals()
  expect(shown()).toBe('· a b · c d')
})

test('pages follow each other without a gap, also within one second and after the oldest rows were deleted', async () => {
  await storeNumbered(130)
  await timeline.open()
  await ChatCache.deleteChats('li', ['80', '81'])
  timeline.remove(['80', '81'])
  await Promise.all([timeline.loadOlder(), timeline.loadOlder()])
  expect(numbers()).toEqual([...range(30, 80), ...range(82, 130)])
  await timeline.loadOlder()
  expect([numbers()[0], timeline.hasOlder, timeline.isLoadingOlder]).toEqual([0, false, false])
})

test('opened at a found message, it pages both ways through a crowded second', async () => {
  await storeNumbered(200, { fields: number => ({ createdAt: number < 150 ? 1000 : 5000 }) })
  await timeline.openAt(await stored('100'))
  expect(numbers()).toEqual(range(81, 120))
  for (let page = 0; page < 2; page++) await Promise.all([timeline.loadOlder(), timeline.loadNewer()])
  expect(numbers()).toEqual(range(0, 200))
  expect(shown()).toContain('149 · 150')
})

test.each([
  [ChatType.Text, 59, ChatDataState.Sending],
  [ChatType.Text, 61, ChatDataState.Failed],
  [ChatType.Video, 290, ChatDataState.Sending],
  [ChatType.Video, 301, ChatDataState.Failed],
])('a message of kind %i that was being sent %i s ago is in state %i', async (chatType, age, state) => {
  await ChatCache.insertChat('li', toLi('own', { chatType, createdAt: Math.floor(Date.now() / 1000) - age }))
  await timeline.open()
  expect([timeline.find('own')!.state, (await stored('own')).state]).toEqual([state, state])
})

test('a message that nobody sends any more fails while the user watches', async () => {
  await ChatCache.insertChat('li', toLi('own', { createdAt: nowInSeconds() - 58 }))
  await timeline.open()
  await expect.poll(() => timeline.find('own')!.state).toBe(ChatDataState.Failed)
  expect((await stored('own')).state).toBe(ChatDataState.Failed)
})

test('a picture that takes minutes to upload isn’t taken for failed', async () => {
  const row = newMessage(withLi(), ChatType.Image, { createdAt: nowInSeconds() - 200 })
  void sendMessage(row, () => new Promise(() => {}))
  await expect.poll(() => storedChats('li')).toHaveLength(1)
  await timeline.open()
  expect(timeline.messages.map(({ state }) => state)).toEqual([ChatDataState.Sending])
})

test.each([
  [1005, 'a sent b c'],
  [1015, 'a b sent c'],
  [1025, 'a b c sent'],
])('a message that the server took at %i stands at that time: %s', async (createdAt, order) => {
  await ChatCache.insertChat('li', toLi('own', { createdAt: 1015 }))
  for (const [id, time] of Object.entries({ a: 1000, b: 1010, c: 1020 })) await push(id, { createdAt: time })
  await timeline.open()
  await ChatCache.updateChat('li', ChatDataState.Sent, toLi('sent', { createdAt }), 'own')
  timeline.replace('own', await stored('sent'))
  expect(timeline.messages.map(({ chat }) => chat.id).join(' ')).toBe(order)
})

test('two messages of one’s own that are overtaken keep their order, also when the store tells of one first', async () => {
  await timeline.open()
  for (const [id, createdAt] of Object.entries({ first: 1000, second: 1002 })) {
    await ChatCache.insertChat('li', toLi(id, { createdAt }))
    timeline.addOwn(await stored(id))
    await push(`after ${id}`, { createdAt: createdAt + 1 })
    timeline.takeArrivals([await stored(`after ${id}`)])
  }
  await ChatCache.updateChat('li', ChatDataState.Sent, toLi('1', { createdAt: 1010 }), 'first')
  timeline.replace('first', await stored('1'))
  await ChatCache.updateChat('li', ChatDataState.Sent, toLi('2', { createdAt: 1020 }), 'second')
  await timeline.loadArrivals()
  expect(shown()).toBe('after first after second 1 2')
})

test('a message that is found to have been sent earlier stays below one that had failed before', async () => {
  await push('a', { createdAt: 1000 })
  await timeline.open()
  const write = async (id: string, createdAt: number) => {
    await ChatCache.insertChat('li', toLi(id, { createdAt }))
    timeline.addOwn(await stored(id))
  }
  await write('failed', 1001)
  await push('b', { createdAt: 1010 })
  await timeline.loadArrivals()
  await write('own', 1011)
  await ChatCache.updateChat('li', ChatDataState.Sent, toLi('sent', { createdAt: 1005 }), 'own')
  timeline.replace('own', await stored('sent'))
  expect(shown()).toBe('· a failed sent b')
})

test('whatever arrives is taken in at its time: during the opening, late, in a flood, or after a deletion', async () => {
  await storeNumbered(60, { fields: number => ({ createdAt: 1000 + number }) })
  await Promise.all([timeline.open(), push('60', { createdAt: 1060 }), timeline.loadArrivals()])
  await timeline.loadArrivals()
  expect(numbers().slice(-50)).toEqual(range(11, 61))

  await ChatCache.deleteChats('li', ['60'])
  timeline.remove(['60'])
  await push('late', { createdAt: 1057 })
  await storeNumbered(300, { from: 100, fields: () => ({ createdAt: 2000 }) })
  expect(await timeline.loadArrivals()).toHaveLength(301)
  expect(shown().replace(' ·', '')).toContain('57 late 58 59 100 101')
  expect(numbers().at(-1)).toBe(399)
})

test('a message that arrives late stands above newer ones, though one below them failed before', async () => {
  await timeline.open()
  await ChatCache.insertChat('li', toLi('failed', { createdAt: 1005 }))
  await push('new', { createdAt: 1010 })
  await timeline.loadArrivals()
  timeline.remove(['failed'])
  timeline.addOwn(await stored('failed'))
  for (const [id, createdAt] of Object.entries({ late: 1007, last: 1020 })) await push(id, { createdAt })
  await timeline.loadArrivals()
  expect(shown()).toBe('late new failed last')
})

test('only what was taken in is marked as read', async () => {
  await storeNumbered(60)
  await timeline.open()
  await push('ancient', { createdAt: 5 })
  await push('taken')
  await timeline.loadArrivals()
  await push('not yet')
  await timeline.markRead()
  expect(timeline.find('ancient')).toBeUndefined()
  expect(await ChatCache.getUnreadChatsCount('li')).toBe(2)
})

test('one’s own message keeps its progress and stays one row, though its copy is read before it is told', async () => {
  await timeline.open()
  await ChatCache.insertChat('li', toLi('temporary'))
  const own = await stored('temporary')
  timeline.addOwn(own)
  own.imageUploadProgress = 40
  await timeline.loadArrivals()
  expect(timeline.find('temporary')!.imageUploadProgress).toBe(40)

  // A push has stored the copy before the reply came.
  await ChatCache.insertPushChat(toLi('copy'))
  await timeline.loadArrivals()
  await ChatCache.updateChat('li', ChatDataState.Sent, toLi('copy'), 'temporary')
  eventBus.fire(new ChatEvent('temporary', await stored('copy')))
  await delivered()
  timeline.addOwn(own)
  expect([shown(), timeline.messages[0]!.rowId]).toEqual(['copy', own.rowId])
})

test('a voice is marked as played, and as deleted when the server has lost it', async () => {
  await push('v', { chatType: ChatType.Audio, audio: { audioPath: 'd/v' } })
  await timeline.open()
  await push('in its card', { chatType: ChatType.Audio, audio: { audioPath: 'd/v' } })
  await timeline.loadArrivals()
  for (const id of ['vchat', 'in its cardchatSeekBar']) eventBus.fire(new AudioStateChangeEvent(id, true))
  eventBus.fire(new ChatRemoveEvent('v', timeline.find('v')!.chat))
  await delivered()
  for (const { isPlayed, chat } of [timeline.find('v')!, await stored('v')])
    expect([isPlayed, chat.deletedAt > 0]).toEqual([true, true])
  expect((await stored('in its card')).isPlayed).toBe(true)
})
