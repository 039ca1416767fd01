import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { PushConnectedEvent } from '../../eventbus/events'
import { newPhone } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { account } from '../../model/account'
import { FormatError } from '../../model/json'
import type { Reply } from '../../net/http_api/endpoint'
import { BaseResponse } from '../../net/response/base_response'
import { byPageNumber, byQuery, byScore, type PageSource } from './page_sources'
import { PagedList } from './paged_list'

interface Letters {
  letters: string
  lastScore: string
  noMoreData: boolean
}

const listOf = (source: PageSource<string>, asksPastEnd = false, tell?: (text: string) => void) =>
  new PagedList({ mounted: true, redraw() {} }, { source, idOf: letter => letter, asksPastEnd, tell })

/** A list whose requests wait until the test answers them. */
function waitingList(asksPastEnd = false) {
  const asked: { cursor: string; answer: (reply: object) => void }[] = []
  const request = (cursor: string) =>
    new Promise<Reply<Letters>>(answer => asked.push({ cursor, answer: answer as never }))
  const said: string[] = []
  const list = listOf(
    byScore(request, reply => reply.letters.split('')),
    asksPastEnd,
    text => said.push(text),
  )
  const answer = async (index: number, reply: string | object) => {
    asked[index]!.answer(typeof reply === 'string' ? { code: 0, letters: reply, lastScore: reply } : reply)
    await new Promise(setImmediate)
  }
  const cursors = () => asked.map(({ cursor }) => cursor)
  return { list, answer, cursors, shown: () => list.items.join(''), said }
}

beforeEach(() => newPhone())
afterEach(() => void vi.useRealTimers())

test('pages follow their cursors, one at a time, and bring no id twice', async () => {
  const { list, answer, cursors, shown } = waitingList()
  void list.loadMore()
  void list.loadMore()
  await answer(0, 'abb')
  list.onNearEnd()
  await answer(1, { code: 0, letters: 'bc', noMoreData: true })
  await list.loadMore()
  expect([cursors(), shown(), list.noMoreData]).toEqual([['', 'abb'], 'abc', true])
})

test.each([
  ['refresh', 'ab'],
  ['restart', ''],
] as const)('a %s drops the page that is on its way', async (again, meanwhile) => {
  const { list, answer, cursors, shown } = waitingList()
  void list.loadMore()
  await answer(0, 'ab')
  void list.loadMore()
  void list[again]()
  await answer(1, 'cd')
  expect([shown(), list.isLoading]).toEqual([meanwhile, true])
  await answer(2, 'xa')
  expect([shown(), list.isLoading, cursors()]).toEqual(['xa', false, ['', 'ab', '']])
})

test('after a refresh that failed the list goes on from what it still shows', async () => {
  const { list, answer, cursors, shown } = waitingList()
  void list.loadMore()
  await answer(0, 'ab')
  void list.refresh()
  await answer(1, new BaseResponse(1000, '断开'))
  void list.loadMore()
  await answer(2, 'cd')
  expect([cursors(), shown()]).toEqual([['', '', 'ab'], 'abcd'])
})

test('a complete list whose refresh failed is next loaded as far as it was shown', async () => {
  const { list, answer, cursors, shown } = waitingList()
  void list.loadMore()
  await answer(0, 'ab')
  void list.loadMore()
  await answer(1, { code: 0, letters: 'cd', noMoreData: true })
  void list.refresh()
  await answer(2, new BaseResponse(1000, '断开'))
  void list.loadMore()
  await answer(3, 'xa')
  expect([shown(), list.noMoreData]).toEqual(['abcd', false])
  await answer(4, { code: 0, letters: 'bcd', noMoreData: true })
  expect([cursors().slice(2), shown(), list.noMoreData]).toEqual([['', '', 'xa'], 'xabcd', true])
})

test('what is added to a complete list follows its last cursor, also after a page that names none', async () => {
  const { list, answer, cursors, shown } = waitingList(true)
  void list.loadMore()
  await answer(0, 'ab')
  void list.loadMore()
  await answer(1, { code: 0, letters: '', lastScore: '', noMoreData: false })
  expect(list.noMoreData).toBe(true)
  void list.loadMore()
  await answer(2, 'c')
  expect([cursors(), shown()]).toEqual([['', 'ab', 'ab'], 'abc'])
})

test('a page that failed is asked for again, but not at every step of a finger', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const { list, answer, cursors } = waitingList()
  void list.loadMore()
  await answer(0, 'a')
  list.onNearEnd()
  await answer(1, new BaseResponse(1000, '断开'))
  list.onNearEnd()
  expect([list.failure?.code, cursors()]).toEqual([1000, ['', 'a']])
  vi.advanceTimersByTime(1000)
  list.onNearEnd()
  await answer(2, 'b')
  expect([list.failure, cursors()]).toEqual([undefined, ['', 'a', 'a']])
})

test('a page of the previous account is dropped, and one that can’t be read is a failure', async () => {
  const { list, answer, shown } = waitingList()
  void list.loadMore()
  account.changed()
  await answer(0, 'a')
  expect(shown()).toBe('')

  const unreadable = listOf(() => Promise.reject(new FormatError('letters')))
  await unreadable.loadMore()
  expect([unreadable.failure?.code, unreadable.isLoading]).toEqual([1002, false])
})

const reconnect = () => {
  eventBus.fire(new PushConnectedEvent())
  return delivered()
}

test('a list that couldn’t be renewed is renewed when the connection returns, whatever was loaded since', async () => {
  const { list, answer, cursors, shown } = waitingList()
  void list.loadMore()
  await answer(0, 'ab')
  void list.renew()
  await answer(1, new BaseResponse(1000, '断开'))
  void list.loadMore()
  await answer(2, 'cd')
  await reconnect()
  await answer(3, 'xbcd')
  await reconnect()
  expect([cursors(), shown()]).toEqual([['', '', 'ab', ''], 'xbcd'])
})

test('a list without a row asks again by itself when the connection returns, and only then', async () => {
  const { list, answer, cursors, shown, said } = waitingList()
  void list.loadMore()
  await answer(0, new BaseResponse(1000, '断开'))
  await reconnect()
  await answer(1, new BaseResponse(5000, '服务器开小差了'))
  await reconnect()
  await answer(2, 'ab')
  void list.loadMore()
  await answer(3, new BaseResponse(1000, '又断开'))
  await reconnect()
  expect([cursors(), shown()]).toEqual([['', '', '', 'ab'], 'ab'])
  expect(said).toEqual(['断开', '又断开'])

  const refused = waitingList()
  void refused.list.loadMore()
  await refused.answer(0, new BaseResponse(6000, '不行'))
  await reconnect()
  expect(refused.cursors()).toEqual([''])
})

test('numbered pages and queries end with a page that isn’t full, whatever can be read of it', async () => {
  const pages = [['a', '?'], ['c'], ['d']]
  const request = async (page: number) => ({ code: 0, data: { letters: pages[page - 1]! } }) as const
  const numbered = listOf(
    byPageNumber(2, request, ({ data }) => data.letters.filter(letter => letter !== '?')),
    true,
  )
  const stored = listOf(
    byQuery(2, async (_, last = '') => ['a', 'b', 'c', 'd'].filter(it => it > last).slice(0, 2)),
  )
  const ends = []
  for (let load = 0; load < 3; load++) {
    await Promise.all([numbered.loadMore(), stored.loadMore()])
    ends.push(`${numbered.noMoreData} ${stored.noMoreData}`)
  }
  expect(ends).toEqual(['false false', 'true false', 'true true'])
  expect([numbered.items.join(''), stored.items.join('')]).toEqual(['acd', 'abcd'])
})
