import type { Page } from 'playwright-core'
import { button, closed, screen } from '../e2e/steps'
import { ChatType } from '../src/model/enum/chat_type'
import { SessionType } from '../src/model/enum/enums'
import type { JsonMap } from '../src/model/json'
import { MQTTMessageType } from '../src/model/push_message'
import { timeToOpen } from './conversation'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { timeToList } from './screens'
import { onSlowPhone, type SlowPhone } from './slow_phone'

const rounds = 5
const repetitions = 15
const burst = 1000
/** Until all that a start, or one message, leads to has been done. In milliseconds. */
const settling = 1000

/** Each friend also has a group. */
const large = { friends: 500, messages: 300_000 }
const small = { friends: 50, messages: 30_000 }

/** An account that has been in use for years: 1,000 conversations, half of them with groups, and 300,000 messages. */
export async function measureLargeAccount(): Promise<Figure[]> {
  const smallStart = await onSlowPhone({ spread: small }, ({ page }) => timeOfStart(page))
  return onSlowPhone({ spread: large, pictures: 1000 }, async phone => {
    const { page } = phone
    const start = await timeOfStart(page)
    await page.waitForLoadState('networkidle')
    await page.waitForTimeout(3 * settling)
    await page.getByRole('heading', { name: '消息与通知' }).evaluate(heading => heading.scrollIntoView())
    const write = await writerFor(phone)
    // The first one brings the people's present names and pictures.
    await write()
    const thread = await threadTime(page, write)
    // The least that any frame with something new costs.
    const name = (await page.$('h1'))!
    const anyFrame = await threadTime(page, () => name.evaluate(text => (text.textContent += '.')))
    const { arrival, longestTap } = await timeOfBurst(page, write)
    const friend = await timeToFriend(phone)
    const { sizes, opening } = await timeOfSizes(page)
    return [
      {
        figure: 'start to the list of 1,000 conversations',
        value: `${milliseconds(start)}, ${(start / smallStart).toFixed(2)} times that of 100`,
        goal: 'at most 1.2 times',
      },
      {
        figure: 'a message while the list is in front, of the page’s thread',
        value: `${milliseconds(thread)}; a new letter alone takes ${milliseconds(anyFrame)}`,
        goal: 'at most 16 ms',
      },
      { figure: `${burst} such messages`, value: milliseconds(arrival), goal: 'at most 5 s' },
      { figure: 'the slowest tap meanwhile', value: milliseconds(longestTap), goal: 'at most 100 ms' },
      {
        figure: 'a friend by the beginning of the name',
        value: milliseconds(friend),
        goal: 'at most 150 ms',
      },
      { figure: 'the sizes of the cache', value: milliseconds(sizes), goal: 'at most 3 s' },
      { figure: 'a conversation opened meanwhile', value: milliseconds(opening), goal: 'at most 300 ms' },
    ]
  })
}

async function timeOfStart(page: Page): Promise<number> {
  const times: number[] = []
  while (times.length < rounds) times.push(await timeToList(page, page.url()))
  return median(times)
}

/** Pushes a message, and gives its text. */
type Write = () => Promise<string>

/** The busy conversations get more of them, every other one is a group, and each stands above the last. */
async function writerFor({ server, me }: SlowPhone): Promise<Write> {
  const { users } = await server.as<{ users: JsonMap[] }>(me.id, '/friend/get_friends')
  const versions = { membersVersion: 'v', managersVersion: 'v', nicknamesVersion: 'v' }
  const start = Math.floor(Date.now() / 1000)
  let written = 0
  return async () => {
    const number = ++written
    const place = Math.floor((((number * 7919) % 1000) / 1000) ** 3 * large.friends)
    const group = { id: `group${place}`, name: `群聊${place}`, state: 1, ...versions }
    const session =
      number % 2
        ? { sessionId: me.id, sessionType: SessionType.User, chatUser: { ...me, userType: 1 } }
        : { sessionId: group.id, sessionType: SessionType.Group, chatGroup: group }
    const content = `新消息${number}。`
    const message = { id: `new ${number}`, chatType: ChatType.Text, content, createdAt: start + number }
    await server.push(me.id, MQTTMessageType.PushChat, {
      chats: [{ ...message, ...session, sender: users[place] }],
    })
    return content
  }
}

/** What the page's thread does for it, in milliseconds. */
async function threadTime(page: Page, work: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page)
  // Of the processor, whatever else the computer is doing.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const total = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value
  }
  const during = async (act?: typeof work) => {
    const before = await total()
    await act?.()
    await page.waitForTimeout(settling)
    return (await total()) - before
  }
  const [idle, times]: number[][] = [[], []]
  while (times!.length < repetitions) {
    idle!.push(await during())
    times!.push(await during(work))
  }
  return median(times!) - median(idle!)
}

/** From the first message to the last one's row, and how long the slowest tap waited for its frame. */
async function timeOfBurst(page: Page, write: Write) {
  const taps = await page.evaluateHandle(() => {
    const durations: number[] = []
    const events = new PerformanceObserver(list => {
      for (const { name, duration } of list.getEntries()) if (name === 'click') durations.push(duration)
    })
    events.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    return durations
  })
  const start = Date.now()
  let isOver = false
  const arriving = Promise.all(Array.from({ length: burst }, write))
    .then(texts => page.getByText(texts.at(-1)!).waitFor())
    .finally(() => (isOver = true))
  while (!isOver) {
    // Beside everything that would open a screen. Chromium holds a played touch back until the next frame.
    await page.mouse.click(180, 20)
    await page.waitForTimeout(100)
  }
  await arriving
  const arrival = Date.now() - start
  await page.waitForTimeout(settling)
  return { arrival, longestTap: Math.max(0, ...(await taps.jsonValue())) }
}

async function timeToFriend({ page, crowd }: SlowPhone): Promise<number> {
  await button(page, '搜索').tap()
  const field = screen(page, '/search').getByRole('searchbox')
  const times: number[] = []
  while (times.length < rounds) {
    await field.clear()
    await page.waitForTimeout(settling)
    const time = field.evaluate(
      async (input: HTMLInputElement, key) => {
        const start = performance.now()
        input.value = key
        input.dispatchEvent(new Event('input'))
        do await new Promise(requestAnimationFrame)
        while (!document.querySelector('[aria-label="好友"] button'))
        await new Promise(resolve => setTimeout(resolve))
        return performance.now() - start
      },
      crowd[100]!.name.slice(0, 2),
    )
    times.push(await time)
  }
  await button(page, '取消').tap()
  await closed(page, '/search')
  return median(times)
}

async function timeOfSizes(page: Page) {
  await button(page, '我').tap()
  await button(page, '设置').tap()
  const sizes = await timeUntil(button(page, '清理缓存'), '[aria-label="查看陈晨的缓存"]')
  await page.goBack()
  await closed(page, '/cleanCache')
  // Whoever leaves at once finds the phone still adding up.
  await button(page, '清理缓存').tap()
  await page.goBack()
  await page.goBack()
  await button(page, '消息').tap()
  const title = await page
    .getByRole('region', { name: '消息与通知' })
    .getByRole('group')
    .first()
    .getAttribute('aria-label')
  return { sizes, opening: await timeToOpen(page, title!) }
}
