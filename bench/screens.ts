import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { startPhone } from '../e2e/phone'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const starts = 7

/** The built app on a phone that has been signed in to before. */
export async function measureScreens(): Promise<Figure[]> {
  const weight = await firstScreenWeight()
  const times = await onSlowPhone({ conversations: 200 }, async ({ page }) => {
    const url = page.url()
    const taken: number[] = []
    while (taken.length < starts) taken.push(await timeToHome(page, url))
    return taken
  })
  return [
    {
      figure: 'JavaScript for the first screen, gzip, without SQLite',
      value: `${Math.round(weight / 1000)} kB`,
      goal: 'at most 100 kB',
    },
    { figure: 'start to home, signed in', value: milliseconds(median(times)), goal: 'at most 1 s' },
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
async function scriptWeight(page: Page): Promise<number> {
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
