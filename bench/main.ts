import { setTimeout as wait } from 'node:timers/promises'
import { chromium } from 'playwright-core'
import { launchOptions } from '../e2e/chromium'
import { measureCache } from './cache'
import { measureActors } from './actors'
import { measureConversation } from './conversation'
import { measureData } from './data'
import { measureEditor } from './editor'
import { measureFeed } from './feed'
import type { Figure } from './figure'
import { measureFriends } from './friends'
import { measureFirstVisit } from './first_visit'
import { measureGroups } from './groups'
import { measureIcons } from './icons'
import { measureLargeAccount } from './large'
import { measureProfile } from './profile'
import { playerMeasurements } from './player'
import { measureScreens } from './screens'
import { measureStandIn } from './standin'
import { measureVoices } from './voices'
import { measureSearch } from './search'
import { weakMeasurements } from './weak'

/** A page of this repository's own, on a screen like a phone's. */
async function onPage(url: string, measure: typeof measureIcons): Promise<Figure[]> {
  const browser = await chromium.launch(launchOptions())
  try {
    const page = await browser.newPage({ viewport: { width: 360, height: 780 } })
    await page.goto(url, { waitUntil: 'networkidle' })
    return await measure(page)
  } finally {
    await browser.close()
  }
}

/** Each gives some lines of the table. `url` is the address at which this repository's sources are served. */
const measurements: Record<string, (url: string) => Promise<Figure[]>> = {
  data: measureData,
  first_visit: measureFirstVisit,
  ...weakMeasurements,
  screens: measureScreens,
  friends: measureFriends,
  groups: measureGroups,
  feed: measureFeed,
  search: measureSearch,
  conversation: measureConversation,
  ...playerMeasurements,
  profile: measureProfile,
  cache: measureCache,
  large: measureLargeAccount,
  editor: url => onPage(`${url}/gallery/`, measureEditor),
  voices: measureVoices,
  standin: measureStandIn,
  actors: measureActors,
  icons: url => onPage(`${url}/gallery/`, measureIcons),
}

/** In minutes. It ends whatever a measurement waits for in vain, so that no wait needs an end of its own. */
const longestMeasurement = 15

/** With `wanted`, only the measurements whose name holds one of these. */
export async function measureAll(url: string, wanted: string[]) {
  const names = Object.keys(measurements)
  const chosen = names.filter(name => !wanted.length || wanted.some(part => name.includes(part)))
  if (!chosen.length) return console.log(`There are these measurements: ${names.join(', ')}`)
  console.log('At 4 times CPU slowdown of the page (not its workers), except on a weak network:')
  for (const name of chosen) {
    const end = wait(longestMeasurement * 60_000).then(() => Promise.reject(new Error(`${name} hangs`)))
    printTable(name, await Promise.race([measurements[name]!(url), end]))
  }
}

function printTable(name: string, figures: Figure[]) {
  const rows = [{ figure: name, value: 'value', goal: 'goal' }, ...figures]
  const width = (key: keyof Figure) => Math.max(...rows.map(row => row[key].length)) + 2
  const [figureWidth, valueWidth] = [width('figure'), width('value')]
  console.log()
  for (const { figure, value, goal } of rows)
    console.log(figure.padEnd(figureWidth) + value.padEnd(valueWidth) + goal)
}
