import { readFileSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { homeBar, signIn } from '../e2e/steps'
import { startSandbox } from '../sandbox/server'
import { findChromium } from '../scripts/setup.mjs'
import { type Figure, median, milliseconds, slowDown } from './figure'

const appFolder = 'dist/app'
const starts = 7

/** The built app on a phone that has been signed in to before. */
export async function measureScreens(): Promise<Figure[]> {
  await build({ logLevel: 'error' })
  const sandbox = await startSandbox({ appFolder })
  // Storage on disk, as a phone has it: a private window's is many times slower.
  const profile = await mkdtemp(join(tmpdir(), 'zelmar-bench-'))
  const viewport = { width: 360, height: 780 }
  const phone = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    viewport,
    hasTouch: true,
  })
  try {
    const page = phone.pages()[0]!
    await page.goto(sandbox.url)
    const weight = await firstScreenWeight(page)
    await signIn(page, 'zhangsan@example.com')
    await homeBar(page).waitFor()
    await slowDown(page)
    const times: number[] = []
    while (times.length < starts) times.push(await timeToHome(page, sandbox.url))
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
    await sandbox.close()
    await rm(profile, { recursive: true })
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
  const sizes = [...new Set(scripts)].map(
    script => gzipSync(readFileSync(join(appFolder, 'assets', basename(script)))).length,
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
