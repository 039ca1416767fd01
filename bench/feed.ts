import type { Page } from 'playwright-core'
import { button, homeBar } from '../e2e/steps'
import { type Figure, median, milliseconds, timeNextPage } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 5
const loaded = 200
const pageSize = 10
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
    await buildCards(page, loaded - pageSize)

    await page.locator('[aria-label="评论和点赞"]').last().tap()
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
    return [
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
      cards[cards.length - 1]!.closest('[data-is-near]')!.nextElementSibling!.scrollIntoView()
      await new Promise(requestAnimationFrame)
    }
  }, count)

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
