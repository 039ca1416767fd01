import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { startPhone } from '../e2e/phone'
import { homeBar, signIn } from '../e2e/steps'
import { type Figure, median, milliseconds, slowDown } from './figure'

const starts = 7

/** The built app on a phone that has been signed in to before. */
export async function measureScreens(): Promise<Figure[]> {
  const phone = await startPhone()
  try {
    const page = await phone.open()
    const url = page.url()
    const weight = await firstScreenWeight(page)
    await signIn(page, 'zhangsan@example.com')
    await homeBar(page).waitFor()
    await slowDown(page)
    const times: number[] = []
    while (times.length < starts) times.push(await timeToHome(page, url))
    return [
      {
        figure: 'JavaScript for the first screen, gzip, without SQLite',
        value: `${Math.round(weight / 1000)} kB`,
        goal: 'at most 100 kB',
      },
      { figure: 'start to home, signed in', value: milliseconds(median(times)), goal: 'at most 1 s' },
    ]
  } finally {
    await phone.close()
  }
}

/** What the page itself has loaded once it shows something to press; workers load SQLite and the like. */
async function firstScreenWeight(page: Page): Promise<number> {
  await page.getByRole('button').first().waitFor()
  const scripts = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name }) => name)
      .filter(name => name.endsWith('.js') && !/worker/.test(name)),
  )
  const sizes = await Promise.all(
    [...new Set(scripts)].map(async script => gzipSync(await (await fetch(script)).arrayBuffer()).length),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}

/** From the navigation to the frame in which home's bar is seen. */
async function timeToHome(page: Page, url: string): Promise<number> {
  await page.goto(url, { waitUntil: 'commit' })
  return page.evaluate(
    () =>
      new Promise<number>(resolve => {
        const look = () =>
          document.querySelector('nav') ? requestAnimationFrame(() => resolve(performance.now())) : again()
        const again = () => requestAnimationFrame(look)
        look()
      }),
  )
}
