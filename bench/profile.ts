import { button, pressBack, screen } from '../e2e/steps'
import { MQTTMessageType } from '../src/model/push_message'
import { type Figure, median, milliseconds, timeNextPage, timeUntil } from './figure'
import { onSlowPhone, restart, type SlowPhone } from './slow_phone'

const rounds = 7
const posts = 100
const entries = 400
const entriesOfPage = 20
const friends = 500
const collectionsPath = '/collection/get_collections_by_type'

/** Profiles, the collections and the badges of statuses, one after the other on one phone. */
export function measureProfile(): Promise<Figure[]> {
  return onSlowPhone({ friends }, async phone => {
    await button(phone.page, '我').tap()
    await button(phone.page, '收藏夹').tap()
    const figures: Figure[] = []
    for (const measure of [measureOpening, measurePosts, measureCollections, measureBadges])
      figures.push(await measure(phone))
    return figures
  })
}

const collectedCard = ({ page }: SlowPhone) => page.getByRole('button', { name: '用户名片' })

/** A profile that the phone has stored, opened from a collected card while the server stays silent. */
async function measureOpening(phone: SlowPhone): Promise<Figure> {
  // Requests left open for good would take up all of the browser's connections.
  await phone.server.reply({ path: '/friend/get_user_profile', code: 5000, delayMs: 1000, times: rounds })
  const times: number[] = []
  while (times.length < rounds) {
    await collectedCard(phone).tap({ trial: true })
    times.push(await collectedCard(phone).evaluate(timeToProfile))
    await pressBack(phone.page, '/user_profile')
  }
  return { figure: 'opening a stored profile', value: milliseconds(median(times)), goal: 'at most 100 ms' }
}

/** In the app: from the tap to the end of the frame that shows the action, which only the store can name. */
async function timeToProfile(card: HTMLElement): Promise<number> {
  const start = performance.now()
  card.click()
  do await new Promise(requestAnimationFrame)
  while (!document.querySelector('[data-route="/user_profile"]')?.textContent.includes('发消息'))
  await new Promise(done => setTimeout(done))
  return performance.now() - start
}

async function measurePosts(phone: SlowPhone): Promise<Figure> {
  const { page, server, me } = phone
  const feed = await server.as<{ medias: object[] }>(me.id, '/media/get_friend_medias', { size: 20 })
  const medias = Array.from({ length: posts }, (_, at) => ({
    ...feed.medias[at % feed.medias.length],
    id: `post${at}`,
  }))
  await server.reply({ path: '/media/get_user_medias', data: { medias, noMoreData: true } })
  await collectedCard(phone).tap()
  await screen(page, '/user_profile').getByText('End').waitFor()
  await page.waitForTimeout(1000)
  const frames = await screen(page, '/user_profile').getByRole('list').evaluate(framesOfScrolling)
  await pressBack(phone.page, '/user_profile')
  // Frames begin at multiples of 16.7 ms: one that took longer shows as two.
  const late = frames.filter(length => length > 25).length
  return {
    figure: `scrolling ${posts} posts of a profile, late frames`,
    value: `${late} of ${frames.length}`,
    goal: 'none',
  }
}

/** In the app: how long each frame took, from the top to the end by 30 units a frame. */
async function framesOfScrolling(list: HTMLElement): Promise<number[]> {
  let scroller = list
  while (getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement!
  const starts = [await new Promise(requestAnimationFrame)]
  while (scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop > 30) {
    scroller.scrollTop += 30
    starts.push(await new Promise(requestAnimationFrame))
  }
  return starts.slice(1).map((start, before) => start - starts[before]!)
}

async function measureCollections({ page, server, me }: SlowPhone): Promise<Figure> {
  const all = { collectionType: 1, size: entriesOfPage }
  const demo = (await server.as<{ collections: object[] }>(me.id, collectionsPath, all)).collections
  let made = 0
  for (const length of [entries, ...Array<number>(rounds).fill(entriesOfPage)]) {
    const collections = Array.from({ length }, () => ({ ...demo[made % demo.length], objectId: `${made++}` }))
    await server.reply({ path: collectionsPath, data: { collections, lastScore: `${made}` } })
  }
  await button(page, '全部').tap()
  const list = page.locator('ul[aria-label="收藏"]')
  await list
    .locator('li')
    .nth(entries - 1)
    .waitFor()
  const times: number[] = []
  while (times.length < rounds)
    times.push(await timeNextPage(list, { path: collectionsPath, screensLeft: 1.5 }))
  return {
    figure: `${entriesOfPage} collections after ${entries}, reply to screen`,
    value: milliseconds(median(times)),
    goal: 'at most 100 ms',
  }
}

/** The friends' tab is opened while hardly anybody shows a status, and again once everybody does. */
async function measureBadges(phone: SlowPhone): Promise<Figure> {
  const { page, server, me } = phone
  const timeOpening = async (awaited: string) => {
    const times: number[] = []
    while (times.length < rounds) {
      await restart(page)
      times.push(await timeUntil(button(page, '好友'), awaited))
    }
    return median(times)
  }
  const bare = await timeOpening('h2[class*=letter]')
  const createdAt = Math.floor(Date.now() / 1000)
  const status = (await server.people()).map(({ id }) => ({
    id,
    userId: id,
    condition: '[摸鱼]',
    createdAt,
    expiration: 3600,
  }))
  await server.push(me.id, MQTTMessageType.PushUserStatus, { status })
  await server.delivered(me.id)
  const withBadges = await timeOpening('main:has(h2) [aria-label="状态：摸鱼"]')
  return {
    figure: `what badges add to the tab of ${friends} friends`,
    value: milliseconds(withBadges - bare),
    goal: 'at most 50 ms',
  }
}
