import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, closed, homeBar, openConversation, pressBack, screen, soundStates, useApp } from './app'
import { addFromPhone, bar } from './editing'
import { holdings, noteHoldings, openDevices } from './holdings'

const app = useApp()

/** What leaks at each visit shows at the second. `LEAK_VISITS=30 npm test -- leaks` looks for slower leaks. */
const visits = Number(process.env.LEAK_VISITS ?? 2)
/** A picture or a worker that comes late makes a count grow once. A leak does so every time. */
const attempts = 4

interface HeavyScreen {
  /** From where the one before was opened, to where this one is. */
  approach?: (page: Page) => Promise<unknown>
  route: string
  open: (page: Page) => Promise<unknown>
  /** Shows that it's at work; without it, a sound does. */
  sign?: (place: Locator) => Locator
  /** What the back button is answered with, where that asks first. */
  confirm?: (page: Page) => Promise<unknown>
}

const tap = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name, exact: true }).and(page.locator(':not([inert] *)')).first().tap()

const heavyScreens: HeavyScreen[] = [
  {
    route: '/ai_actor_chat',
    open: async page => {
      await tap('深夜食堂老板')(page)
      await page.getByRole('group', { name: '语音开场白' }).getByRole('button', { name: /\d"/ }).tap()
    },
  },
  {
    route: '/chat',
    open: page => openConversation(page, '周末爬山'),
    sign: place => place.getByRole('article'),
  },
  { approach: page => openConversation(page, '林夏'), route: '/videoDetail', open: tap('视频') },
  { route: '/chatPlayer', open: tap(/^播放对话/) },
  { route: '/user_profile', open: tap('林夏的头像'), sign: place => place.getByRole('img') },
  { route: '/photoSelector', open: tap('发送图片'), sign: place => button(place, '从手机添加照片') },
  {
    approach: tap('发送图片'),
    route: '/takePicture',
    open: tap('拍照'),
    sign: place => place.locator('video'),
  },
  {
    approach: async page => {
      await pressBack(page, '/photoSelector')
      await pressBack(page, '/chat')
      await button(homeBar(page), '动态').tap()
    },
    route: '/mediaPlayer',
    open: tap('播放好友动态'),
  },
  {
    route: '/mediaDetail',
    open: page => page.getByRole('article').locator('time').first().tap(),
    sign: place => place.getByRole('article'),
  },
  {
    approach: async page => {
      await tap('发动态')(page)
      await tap('添加视频')(page)
      await addFromPhone(screen(page, '/mediaVideoSelector'), 'landscape.mp4')
      await page.getByRole('checkbox', { checked: true }).waitFor()
    },
    route: '/editVideo',
    open: tap('下一步'),
    sign: place => bar(place.page(), '视频 1'),
    confirm: tap('确定'),
  },
]

const isSounding = async (page: Page) => (await soundStates(page)).includes('playing')

async function visit(page: Page, { route, open, sign, confirm }: HeavyScreen) {
  const played = (await soundStates(page)).length
  await open(page)
  if (sign) await sign(screen(page, route)).first().waitFor()
  else await expect.poll(async () => (await soundStates(page)).length).toBeGreaterThan(played)
  await page.goBack()
  await confirm?.(page)
  await closed(page, route)
  await expect.poll(async () => [await isSounding(page), await openDevices(page)]).toEqual([false, 0])
}

/** The counts that further visits make grow, such as "timers: 3 → 4". */
async function leaksOf(page: Page, heavy: HeavyScreen): Promise<string[]> {
  await visit(page, heavy)
  const once = await holdings(page)
  let [before, after] = [once, once]
  let growing = Object.keys(once) as (keyof typeof once)[]
  for (let attempt = 0; attempt < attempts && growing.length; attempt++) {
    for (let count = 1; count < visits; count++) await visit(page, heavy)
    ;[before, after] = [after, await holdings(page)]
    growing = growing.filter(name => after[name] > before[name])
  }
  return growing.map(name => `${name}: ${once[name]} → ${after[name]}`)
}

test(
  'the heaviest screens leave no more behind after many visits than after one',
  async () => {
    const { page, context, id } = await app.newUser()
    await app.controls.send((await app.controls.person('林夏')).id, id, { clip: 'landscape' })
    await app.controls.delivered(id)
    await context.addInitScript(noteHoldings)
    await page.reload()

    for (const heavy of heavyScreens) {
      await heavy.approach?.(page)
      expect.soft(await leaksOf(page, heavy), heavy.route).toEqual([])
    }
  },
  visits * 300_000,
)
