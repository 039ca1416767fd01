import { afterEach, expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { PushConnectedEvent } from '../../eventbus/events'
import { PageType } from '../../model/enum/app_state'
import { page, PageState } from '../../navigation/page_state'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { startScreen } from '../../testing/screens'
import { eventsDelivered, soon } from '../../testing/waiting'
import { HomePageState } from './home_page_state'
import { homeTabs } from './home_tabs'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('home that opens on the feed, as after a post, has the conversations, too: they count what is unread', async () => {
  const phone = await newPhone()
  for (const method of ['initialize', 'cancelAll']) phone.methods.set(`notifications ${method}`, () => {})
  phone.setOnline(false)
  await signIn('me')
  answerRequests({})
  class TabState extends PageState {}
  const tab = { page: page(TabState, () => null), args: undefined }
  for (const type of [PageType.WLog, PageType.Chat]) vi.spyOn(homeTabs[type], 'load').mockResolvedValue(tab)
  const home = startScreen(new HomePageState(), { pageType: PageType.WLog })
  await soon(() => expect([...home.tabs.keys()]).toEqual([PageType.WLog, PageType.Chat]))
  expect(home.currentPageType).toBe(PageType.WLog)
})

test('a tab whose code can’t be fetched says so once, and opens when there is a network', async () => {
  const phone = await newPhone()
  phone.methods.set('notifications cancelAll', () => {})
  await signIn('me')
  const said = hearMessages()
  class TabState extends PageState {}
  const tab = { page: page(TabState, () => null), args: undefined }
  const failure = new TypeError('Failed to fetch dynamically imported module')
  vi.spyOn(homeTabs[PageType.Chat], 'load').mockResolvedValue(tab)
  const load = vi.spyOn(homeTabs[PageType.Me], 'load').mockRejectedValue(failure)
  // What home fetches and connects to after its first drawing is left out.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const home = startScreen(new HomePageState(), undefined)
  phone.setOnline(false)
  home.scrollToPage(PageType.Me)
  await eventsDelivered()
  expect([said, [...home.tabs.keys()]]).toEqual([['网络似乎断开啦'], [PageType.Chat]])
  phone.setOnline(true)
  await eventsDelivered()
  load.mockResolvedValue(tab)
  eventBus.fire(new PushConnectedEvent())
  await eventsDelivered()
  expect([said.length, [...home.tabs.keys()]]).toEqual([1, [PageType.Chat, PageType.Me]])
})
