import { beforeEach, expect, test } from 'vitest'
import { ChatCache } from '../../../../cache/conversations/chat_cache'
import { SessionCache } from '../../../../cache/conversations/session_cache'
import { PrefsChatSetting } from '../../../../manager/settings/prefs_chat_setting'
import { ChatType } from '../../../../model/enum/chat_type'
import { newPhone, signIn } from '../../../../testing/account'
import { fromLi, storeNumbered, withLi } from '../../../../testing/conversation'
import { until } from '../../../../testing/waiting'
import { PreferenceData } from '../../../../utils/preferences'
import { ChatPlayerListPageState, ChatPlayerListState } from './player_list_states'

beforeEach(async () => {
  await newPhone()
  await signIn('me')
})

const rowOf = async (id: string) => (await ChatCache.queryChatDataByChatId('li', id))!

async function openCard(start?: string) {
  const chatData = start === undefined ? undefined : await rowOf(start)
  const card = new ChatPlayerListState().start({ session: withLi(), chatData })
  await until(() => !card.isInitializing)
  return card
}

/** Texts and pictures take turns in runs of that length. */
const inRuns = (length: number) => (number: number) =>
  Math.floor(number / length) % 2
    ? { chatType: ChatType.Image, image: {}, createdAt: number }
    : { createdAt: number }

const firsts = (card: ChatPlayerListState) => card.groups.map(({ chats }) => Number(chats[0]!.chat.id))
const current = (card: ChatPlayerListState) => firsts(card)[card.currentGroupIndex]

test.each([
  ['the message being played, splitting its group', '2', 1, [0, 2], [false, true]],
  ['the first unread message', undefined, 2, [0, 3], [false, true]],
  ['the newest message when all are read', undefined, 0, [0, 4], [false, false]],
])('a card starts at %s', async (_, start, unread, starts, dots) => {
  await storeNumbered(5, { unread, fields: number => ({ createdAt: 1000 + number }) })
  const card = await openCard(start)
  expect([firsts(card), card.currentGroupIndex]).toEqual([starts, 1])
  expect(card.groups.map(group => card.isUnread(group))).toEqual(dots)
})

test('a card without messages has no lines, and loads none', async () => {
  const card = await openCard()
  await card.loadMore(1)
  expect(card.groups).toEqual([])
})

test('a card reads only as far as it needs, and each further load gives another line', async () => {
  await storeNumbered(2000, { from: 1, fields: inRuns(80) })
  const card = await openCard('1000')
  expect([card.currentGroupIndex, card.groups.length]).toEqual([5, 10])
  for (const step of [-1, 1, -1, 1] as const) {
    const before = card.groups.length
    await card.loadMore(step)
    expect([card.groups.length, current(card)]).toEqual([before + 1, 1000])
  }
})

test('pinned conversations come first, and the pager opens at the one being played', async () => {
  const others = ['old', 'new'].map((id, index) =>
    fromLi(id, { sender: { id }, createdAt: 1 + 2000 * index }),
  )
  await SessionCache.inertPushChats([others[0]!, fromLi('0'), others[1]!])
  PreferenceData.saveChatSessionTopIds(['old'])
  PrefsChatSetting.loadChatSetting()
  const sheet = new ChatPlayerListPageState().start({ session: withLi(), chatData: await rowOf('0') })
  expect(sheet.cards).toEqual([sheet.args])
  await sheet.loadOthers()
  expect(sheet.cards.map(({ session }, index) => session.sessionId + sheet.titleOf(index))).toEqual([
    'old上一段对话',
    'new上一段对话',
    'li当前播放对话',
  ])
  expect(sheet.pageIndex).toBe(2)
})
