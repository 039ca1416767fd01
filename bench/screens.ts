/*
 * Weighs the scripts that the app loads and times its start and its swiping. A phone of its own
 * gives the first screen's weight; then a slow one with 200 conversations is started seven times,
 * weighed and swiped. The weighing reads the resource entries of the page as last loaded, so it
 * has to follow the last start.
 */
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { startPhone } from '../e2e/phone'
import { conversationRow, touch } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const starts = 7
const swipes = 3

/** The built app on a phone that has been signed in to before. */
export async function measureScreens(): Promise<Figure[]> {
  const weight = await firstScreenWeight()
  const { times, listWeight, frameRate } = await onSlowPhone({ conversations: 200 }, async ({ page }) => {
    const url = page.url()
    const times: number[] = []
    while (times.length < starts) times.push(await timeToList(page, url))
    // The last start's time serves as the limit: it and each entry's startTime count from the same
    // navigation, so scripts requested after the list was seen are left out.
    const listWeight = await scriptWeight(page, times.at(-1))
    return { times, listWeight, frameRate: await swipingFrameRate(page) }
  })
  const weighs = (figure: string, bytes: number) => ({
    figure: `JavaScript for ${figure}, gzip, without SQLite`,
    value: `${Math.round(bytes / 1000)} kB`,
    goal: 'at most 100 kB',
  })
  return [
    weighs('the first screen', weight),
    weighs('the conversation list', listWeight),
    {
      figure: 'start to the conversation list, 200 conversations',
      value: milliseconds(median(times)),
      goal: 'at most 0.7 s',
    },
    { figure: 'swiping one of them', value: `${Math.round(frameRate)} frames/s`, goal: '60 frames/s' },
  ]
}

async function firstScreenWeight(): Promise<number> {
  const phone = await startPhone()
  try {
    return await scriptWeight(await phone.open())
  } finally {
    await phone.close()
  }
}

/** What the page itself has loaded once it shows something to press; workers load SQLite and the like. */
async function scriptWeight(page: Page, until = Infinity): Promise<number> {
  await page.getByRole('button').first().waitFor()
  const scripts = await page.evaluate(
    time =>
      performance
        .getEntriesByType('resource')
        .filter(({ startTime }) => startTime <= time)
        .map(({ name }) => name)
        .filter(name => name.endsWith('.js') && !/worker/.test(name)),
    until,
  )
  // A script listed twice counts once. Its body is fetched again and compressed here, so the sum
  // doesn't depend on how the server sent it.
  const sizes = await Promise.all(
    [...new Set(scripts)].map(async script => gzipSync(await (await fetch(script)).arrayBuffer()).length),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}

/** From the navigation to the frame in which the conversations are seen. */
export async function timeToList(page: Page, url: string): Promise<number> {
  await page.goto(url, { waitUntil: 'commit' })
  // No start needs noting, since performance.now() counts from the navigation. Once the row
  // exists, one more frame is awaited before the clock is read.
  return page.evaluate(
    () =>
      new Promise<number>(resolve => {
        const look = () =>
          document.querySelector('[aria-label=消息与通知] [role=group]')
            ? requestAnimationFrame(() => resolve(performance.now()))
            : again()
        const again = () => requestAnimationFrame(look)
        look()
      }),
  )
}

/** While a finger slides a row open and shut again. */
async function swipingFrameRate(page: Page): Promise<number> {
  // The other screens are fetched when the phone is idle.
  await page.waitForLoadState('networkidle')
  const finger = await touch(await conversationRow(page, '张三'))
  // A handle, because the array goes on growing in the page while the finger moves.
  const frames = await page.evaluateHandle(() => {
    const times: number[] = []
    // push gives the new length, which is at least 1, so the next frame is always requested.
    const note = (time: number) => times.push(time) && requestAnimationFrame(note)
    requestAnimationFrame(note)
    return times
  })
  for (let swipe = 0; swipe < swipes; swipe++)
    for (const right of [-140, 140]) await finger.moveBy(right, 0, 30)
  // Copied before the finger lifts, so that no frame after the release counts.
  const times = await frames.jsonValue()
  await finger.lift()
  // Timestamps enclose one interval fewer than their number: 61 of them across 1,000 ms make 60
  // frames/s.
  return (1000 * (times.length - 1)) / (times.at(-1)! - times[0]!)
}
