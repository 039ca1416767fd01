import type { Locator, Page } from 'playwright-core'
import { button, homeBar, screen } from '../e2e/steps'
import { type Figure, median, milliseconds, timeNextPage } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 5
const loaded = 200
const pageSize = 10
/** So many have been read when a keyboard, a post and the feed again are opened. */
const read = 100
/** Until a screen has come or gone, and what it draws beyond its edges is there. In milliseconds. */
const settling = 1000
const feedPath = '/media/get_friend_medias'
const likePath = '/chat/set_media_like'

/** A feed of 200 posts, all of whose cards have been built. */
export function measureFeed(): Promise<Figure[]> {
  return onSlowPhone({}, async ({ page, server, me }) => {
    const { medias: demo } = await server.as<{ medias: object[] }>(me.id, feedPath, { size: 20 })
    let made = 0
    const offer = (length: number) => {
      const medias = Array.from({ length }, () => ({ ...demo[made % demo.length], id: `post${made++}` }))
      return server.reply({
        path: feedPath,
        data: { medias, lastScore: `${made}`, noMoreData: false },
        times: 1,
      })
    }
    await offer(loaded)
    // With some to spare: cards that take their real height can bring the end near.
    for (let round = 0; round < 3 * rounds; round++) await offer(pageSize)
    await server.reply({ path: likePath, data: {}, times: 2 * rounds })
    await homeBar(page).getByRole('button', { name: '动态' }).tap()
    await page.locator('article').first().waitFor()
    await buildCards(page, read)
    const halts: Awaited<ReturnType<typeof findHalts>>[] = []
    const post = await lastPost(page)
    while (halts.length < rounds) halts.push(await findHalts(page, post))
    await buildCards(page, loaded - pageSize)

    await button(await lastPost(page), '评论和点赞').tap()
    const likes: Awaited<ReturnType<typeof timeLike>>[] = []
    while (likes.length < rounds) likes.push(await timeLike(page))
    await page.goBack()
    await button(page, '更多').waitFor({ state: 'detached' })
    const pages: number[] = []
    const list = page.locator('article').first().locator('../../..')
    while (pages.length < rounds) {
      await page.waitForTimeout(700)
      pages.push(await timeNextPage(list, { path: feedPath, screensLeft: 3 }))
    }
    const halt = (figure: string, name: keyof (typeof halts)[number]) => ({
      figure: `the longest halt after ${read} posts: ${figure}`,
      value: milliseconds(median(halts.map(found => found[name]))),
      goal: 'at most 100 ms',
    })
    return [
      halt('a keyboard opens', 'keyboard'),
      halt('a post opens', 'opening'),
      halt('the way back', 'return'),
      {
        figure: 'a like among 200 posts, tap to heart',
        value: milliseconds(median(likes.map(({ heart }) => heart))),
        goal: 'at most 50 ms',
      },
      {
        figure: 'its reply to the row of likers',
        value: milliseconds(median(likes.map(({ row }) => row))),
        goal: 'at most 50 ms',
      },
      {
        figure: 'a further page, reply to screen',
        value: milliseconds(median(pages)),
        goal: 'at most 100 ms',
      },
    ]
  })
}

/** A card is built when the list comes near it. */
const buildCards = (page: Page, count: number) =>
  page.evaluate(async wanted => {
    const cards = document.getElementsByTagName('article')
    while (cards.length < wanted) {
      cards[cards.length - 1]!.parentElement!.parentElement!.nextElementSibling!.scrollIntoView()
      await new Promise(requestAnimationFrame)
    }
  }, count)

/** Brought into view by its place in the list: it may be too far away to be laid out. */
async function lastPost(page: Page): Promise<Locator> {
  const posts = page.locator('article')
  const last = posts.nth((await posts.count()) - 1)
  await last.locator('../..').evaluate(place => place.scrollIntoView({ block: 'center' }))
  return last
}

/** How long the page stands still at most: where a comment is written, and on the way to a post and back. */
async function findHalts(page: Page, post: Locator) {
  const { width, height } = page.viewportSize()!
  await button(post, '评论和点赞').tap()
  await button(page, '输入文字生成AI语音').tap()
  await page.getByRole('textbox').waitFor()
  const keyboard = await longestHalt(page, () => page.setViewportSize({ width, height: height - 300 }))
  await page.setViewportSize({ width, height })
  await page.goBack()
  await page.getByRole('textbox').waitFor({ state: 'detached' })
  await page.goBack()
  await button(page, '更多').waitFor({ state: 'detached' })
  const opening = await longestHalt(page, () => post.locator('time').first().tap())
  await screen(page, '/mediaDetail').waitFor()
  return { keyboard, opening, return: await longestHalt(page, () => page.goBack()) }
}

/** Of the page's tasks, frames among them; 0 when none takes 50 ms. */
async function longestHalt(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.waitForTimeout(settling)
  const tasks = await page.evaluateHandle(() => {
    const durations = [0]
    const observer = new PerformanceObserver(list =>
      durations.push(...list.getEntries().map(({ duration }) => duration)),
    )
    observer.observe({ type: 'longtask' })
    return { durations, observer }
  })
  await act()
  await page.waitForTimeout(settling)
  return tasks.evaluate(({ durations, observer }) => {
    observer.disconnect()
    return Math.max(...durations)
  })
}

/** Each time to the end of the first frame that shows it. */
async function timeLike(page: Page) {
  await page.waitForTimeout(700)
  return page.evaluate(async path => {
    const heart = document.querySelector<HTMLElement>('[role=toolbar] [aria-label$="点赞"]')!
    const likers = document.querySelector('article [aria-expanded=true]')!.parentElement!.parentElement!
    const shown = async (look: () => unknown, before: unknown) => {
      do await new Promise(requestAnimationFrame)
      while (look() === before)
      await new Promise(resolve => setTimeout(resolve))
      return performance.now()
    }
    const watch = (look: () => unknown) => shown(look, look())
    performance.clearResourceTimings()
    const ends = Promise.all([watch(() => heart.ariaLabel), watch(() => likers.firstElementChild!.ariaLabel)])
    const start = performance.now()
    heart.click()
    const [heartEnd, rowEnd] = await ends
    const [reply] = performance.getEntriesByName(location.origin + path) as PerformanceResourceTiming[]
    return { heart: heartEnd - start, row: rowEnd - reply!.responseEnd }
  }, likePath)
}
