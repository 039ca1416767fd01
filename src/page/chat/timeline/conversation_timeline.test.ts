import { beforeEach, expect, test } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatTipsType } from '../../../model/chat_data'
import { PageState } from '../../../navigation/page_state'
import { newPhone, signIn } from '../../../testing/account'
import { fromLi, outline, storedChats, storeNumbered, toLi } from '../../../testing/conversation'
import { ConversationTimeline } from './conversation_timeline'

class Screen extends PageState {}

let timeline: ConversationTimeline
const shown = () => timeline.shown.messages.map(({ chat }) => chat.id)
const range = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => String(from + index))
const stored = (id: string) => ChatCache.queryChatDataByChatId('li', id)
/** Numbered messages are a second apart. */
const push = (id: string, second: number) =>
  ChatCache.insertPushChat(fromLi(id, { createdAt: 1000 + second }))

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  const screen = new Screen().start()
  timeline = new ConversationTimeline(screen, 'li')
  await storeNumbered(400, { fields: number => ({ createdAt: 1000 + number }) })
  await timeline.open()
  return () => screen.end()
})

test('a far message is shown among those around it, and from there every message once, also what arrives meanwhile', async () => {
  await timeline.showAround(await stored('120'))
  expect(shown()).toEqual(range(101, 140))

  await push('late, among these', 110)
  await push('late, below these', 200)
  await push('new', 500)
  expect((await timeline.loadArrivals()).map(({ chat }) => chat.id)).toEqual(['new'])
  expect(shown().slice(8, 12)).toEqual(['109', '110', 'late, among these', '111'])

  await Promise.all([timeline.loadOlder(), timeline.loadNewer()])
  expect([shown()[0], shown().at(-1)]).toEqual(['51', '189'])
  while (!timeline.isEndShown) await timeline.loadNewer()
  while (timeline.hasOlder) await timeline.loadOlder()
  expect(shown()).toEqual((await storedChats('li')).map(({ chat }) => chat.id))
})

test('one’s own message leads back to the end, from where the past is found as it was left', async () => {
  await timeline.showAround(await stored('280'))
  timeline.shown.setMarker(ChatTipsType.LastReadPosition, 'so far', timeline.shown.find('280'))
  await ChatCache.insertChat('li', toLi('own', { createdAt: 2000 }))
  timeline.addOwn(await stored('own'))
  expect(shown()).toEqual([...range(350, 400), 'own'])

  await ChatCache.deleteChats('li', ['281'])
  timeline.remove(['281'])
  while (!timeline.find('280')) await timeline.loadOlder()
  expect(outline(timeline.rows).join(' ')).toContain(' 279 so far 280 282 283 ')
  expect(shown()).toEqual([...range(261, 281), ...range(282, 400), 'own'])
})

test('a page that was under way may lead beyond the past that was opened meanwhile', async () => {
  const row = await stored('330')
  await Promise.all([timeline.showAround(row), timeline.loadOlder()])
  await push('late', 305)
  await timeline.loadArrivals()
  expect(shown()).toEqual([...range(300, 306), 'late', ...range(306, 400)])
})

test('a message that has been deleted or is loaded already leaves the end on screen', async () => {
  const lost = await stored('100')
  await ChatCache.deleteChats('li', ['100'])
  await timeline.showAround(lost)
  await timeline.showAround(await stored('360'))
  // Those around it reach the end.
  await timeline.showAround(await stored('335'))
  expect([timeline.isEndShown, shown()]).toEqual([true, range(316, 400)])
})
