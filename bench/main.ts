import { chromium } from 'playwright-core'
import { findChromium } from '../scripts/setup.mjs'
import { measureData } from './data'
import type { Figure } from './figure'
import { measureIcons } from './icons'
import { measureScreens } from './screens'

/** A page of this repository's own, on a screen like a phone's. */
async function onPage(url: string, measure: typeof measureIcons): Promise<Figure[]> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const page = await browser.newPage({ viewport: { width: 360, height: 780 } })
    await page.goto(url, { waitUntil: 'networkidle' })
    return await measure(page)
  } finally {
    await browser.close()
  }
}

/** Each gives some lines of the table. `url` is the address at which this repository's sources are served. */
const measurements: ((url: string) => Promise<Figure[]>)[] = [
  measureData,
  measureScreens,
  url => onPage(`${url}/gallery/`, measureIcons),
]

export async function measureAll(url: string) {
  const figures: Figure[] = [
    { figure: 'at 4 times CPU slowdown of the page (not its workers)', value: 'value', goal: 'goal' },
  ]
  for (const measure of measurements) figures.push(...(await measure(url)))
  const width = (key: keyof Figure) => Math.max(...figures.map(figure => figure[key].length)) + 2
  const [figureWidth, valueWidth] = [width('figure'), width('value')]
  for (const { figure, value, goal } of figures)
    console.log(figure.padEnd(figureWidth) + value.padEnd(valueWidth) + goal)
}
