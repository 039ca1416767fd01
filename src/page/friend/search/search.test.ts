import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { ChatGroup } from '../../../model/chat_group'
import { SearchType } from '../../../model/enum/app_state'
import { RelationType } from '../../../model/enum/enums'
import type { JsonMap } from '../../../model/json'
import { SimpleUser, User } from '../../../model/user'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { storeNumbered, withLi } from '../../../testing/conversation'
import { hearMessages } from '../../../testing/messages'
import { startScreen } from '../../../testing/screens'
import { type Found, keyTextSpans } from './local_search'
import {
  KeyChatsPageState,
  SearchByTypePageState,
  SearchPageState,
  SearchUserPageState,
} from './search_states'

const store = (relationship: RelationType, names: string[]) =>
  UserCache.insertOrUpdateSimpleUsers(
    names.map(name => SimpleUser.of({ id: name, name })),
    { relationship },
  )
const said = (found: Found) =>
  found instanceof User
    ? found.name
    : 'caption' in found
      ? found.caption
      : found.chatGroup.name + found.message
const shown = ({ sections }: SearchPageState | SearchByTypePageState) =>
  sections.map(({ rows, hasMore }) => rows.map(said).join(' ') + (hasMore ? ' …' : ''))

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  await store(RelationType.Friend, ['王一', '王二', '王三', '王四', '王五'])
  await store(RelationType.Stranger, ['老王', '小王', '大王', '张三'])
})
afterEach(() => void vi.restoreAllMocks())

test('three of each kind are shown, and a group found twice stands once, before those found by name', async () => {
  for (const [name, member] of Object.entries({ 王府井: '张三', 王家: '王二' }))
    await ChatGroupCache.insertOrUpdate(ChatGroup.of({ id: name, name, memberIds: [member] }))
  await storeNumbered(30, { fields: number => ({ content: number % 3 ? '你好' : '王' }) })
  const search = startScreen(new SearchPageState(), undefined)
  await search.type(' 王 ')
  expect(shown(search)).toEqual([
    '王一 王二 王三 …',
    '老王 小王 大王',
    '王家包含:(王二) 王府井',
    '10条相关聊天记录',
  ])

  const all = startScreen(new SearchByTypePageState(), { keyValue: ' 王 ', searchType: SearchType.Friend })
  await expect.poll(() => shown(all)).toEqual(['王一 王二 王三 王四 王五'])
})

test('whoever turns out to have another name bears it in each of the results', async () => {
  const name = '张三'
  await storeNumbered(1, { fields: () => ({ content: name, sender: { id: name, name } }) })
  const search = startScreen(new SearchPageState(), undefined)
  await search.type('张')
  const names = () =>
    search.sections
      .flatMap(({ rows }) => rows)
      .map(found => ('session' in found ? found.session.chatUser?.name : said(found)))
  expect(names()).toEqual([name, name])
  await UserCache.insertOrUpdateSimpleUser(SimpleUser.of({ id: name, name: '张三丰' }))
  await expect.poll(names).toEqual(['张三丰', '张三丰'])
})

test('people are shown while the messages are searched, which a new key cuts short', async () => {
  await storeNumbered(1, { fields: () => ({ content: '王' }) })
  const search = startScreen(new SearchPageState(), undefined)
  let goOn = () => {}
  const messages = vi.spyOn(ChatCache, 'findKeyInAllSessions').mockImplementationOnce(async function* () {
    await new Promise<void>(resolve => (goOn = resolve))
    yield new Map([[withLi(), 1]])
    throw new Error('The search for the old key goes on')
  })
  const first = search.type('王')
  await expect.poll(() => shown(search)).toEqual(['王一 王二 王三 …', '老王 小王 大王'])
  expect(search.isSearching).toBe(true)
  const second = search.type('张')
  goOn()
  await Promise.all([first, second])
  expect([shown(search), messages.mock.calls.length]).toEqual([['张三'], 2])
})

test.each([
  [['王', '张'], ['张三'], false],
  [['王', ''], [], false],
  [['王', ' '], [], true],
  [['王', '王八'], [], true],
])(
  'after %j, typed faster than the store answers, the screen shows %j',
  async (texts, rows, offersServer) => {
    const search = startScreen(new SearchPageState(), undefined)
    await Promise.all(texts.map(text => search.type(text)))
    expect([shown(search), search.isSearching, search.hasFoundNothing]).toEqual([rows, false, offersServer])
  },
)

test.each([
  ['ab', 'xAbab', 'X[AB][AB]'],
  ['aa', 'aaa', '[AA]A'],
  ['😀', '包含:(a😀)', '包含:(A[😀])'],
  ['abc', 'ab', 'AB'],
  ['', 'ab', ''],
])('the key "%s" is marked in "%s"', (key, text, marked) => {
  expect(
    keyTextSpans(key, text)
      .map(span => (span.isKey ? `[${span.text}]` : span.text))
      .join(''),
  ).toBe(marked)
})

test('the server’s slow answer replaces neither a newer one nor a cleared field, and a refusal keeps the list', async () => {
  const messages = hearMessages()
  const waiting: (() => void)[] = []
  answerRequests({
    '/user/search_user': async ({ key }: JsonMap) => {
      if (key === 'slow') await new Promise<void>(resolve => waiting.push(resolve))
      return key === 'refused' ? new BaseResponse(6000, '不行') : { users: [{ id: key }] }
    },
  })
  const search = startScreen(new SearchUserPageState(), { content: '' })
  const ask = (text: string) => search.type(text).then(() => search.run())
  for (const [next, ids] of [
    ['', undefined],
    ['fast', ['fast']],
  ] as const) {
    const slow = ask('slow')
    await expect.poll(() => waiting.length).toBe(1)
    await ask(next)
    waiting.pop()!()
    await slow
    expect(search.users?.map(({ id }) => id)).toEqual(ids)
  }
  await ask('refused')
  expect([search.users?.length, messages]).toEqual([1, ['不行']])
  // A phone number as the contacts give it, and a name.
  for (const [text, key] of [
    ['138 0013 8000', '13800138000'],
    ['Li 4', 'Li 4'],
  ]) {
    await ask(text!)
    expect(search.users?.map(({ id }) => id)).toEqual([key])
  }
})

test('messages that were deleted in their conversation stand among the matches no more, and aren’t counted', async () => {
  await storeNumbered(3, { fields: number => ({ content: `王${number}` }) })
  const search = startScreen(new SearchPageState(), undefined)
  await search.type('王')
  const others = ['王一 王二 王三 …', '老王 小王 大王']
  expect(shown(search)).toEqual([...others, '3条相关聊天记录'])
  const matches = startScreen(new KeyChatsPageState(), { session: withLi(), key: '王', keyValue: '王' })
  await expect.poll(() => matches.chats.items).toHaveLength(3)
  await ChatCache.deleteChats('li', ['1'])
  matches.didPopNext()
  await expect.poll(() => matches.chats.items.map(({ chat }) => chat.id)).toEqual(['2', '0'])
  search.didPopNext()
  await expect.poll(() => shown(search)).toEqual([...others, '2条相关聊天记录'])
  await ChatCache.deleteAllChat('li')
  search.didPopNext()
  await expect.poll(() => shown(search)).toEqual(others)
})
