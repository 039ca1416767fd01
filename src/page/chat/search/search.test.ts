import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatType } from '../../../model/enum/chat_type'
import { newPhone, signIn } from '../../../testing/account'
import { outline, storeNumbered, withLi } from '../../../testing/conversation'
import { SearchChatPageState, SearchVideoChatPageState } from './search_states'

beforeEach(async () => {
  await newPhone()
  await signIn('me')
})
afterEach(() => void vi.restoreAllMocks())

test('letters typed during a query share one more, and only the last key’s rows are ever shown', async () => {
  await storeNumbered(50, { fields: number => ({ content: number % 2 ? '你好' : 'nihao' }) })
  const query = vi.spyOn(ChatCache, 'queryChatDataByKeyInSession')
  const search = new SearchChatPageState().start({ session: withLi() })
  const { results } = search
  const drawn = new Set<string>()
  search.drawWith(() => results.items.forEach(({ chat }) => drawn.add(chat.content)))

  await Promise.all(['n', 'ni', 'nih', '你'].map(text => search.type(text)))
  expect(query.mock.calls.map(([, key]) => key)).toEqual(['n', '你'])
  expect([...drawn]).toEqual(['你好'])

  await results.loadMore()
  expect([results.items.length, results.noMoreData]).toEqual([20, false])
  await results.loadMore()
  expect(outline(results.items)).toEqual(Array.from({ length: 25 }, (_, index) => String(49 - 2 * index)))
  expect(results.noMoreData).toBe(true)
})

test('a full page of videos is not yet the end, whatever lies between them', async () => {
  await storeNumbered(120, { fields: number => (number % 2 ? { chatType: ChatType.Video, video: {} } : {}) })
  const { results } = new SearchVideoChatPageState().start({ session: withLi() })
  await expect.poll(() => [results.items.length, results.noMoreData]).toEqual([60, false])
  await results.loadMore()
  expect([results.items.length, results.noMoreData]).toEqual([60, true])
})
