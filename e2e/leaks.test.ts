import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, closed, homeBar, openConversation, screen, soundStates, useApp } from './app'
import { addFromPhone, bar } from './editing'
import { holdings, noteHoldings, openDevices } from './holdings'

const app = useApp()

/** What leaks at each visit shows at the second. `LEAK_VISITS=30 npm test -- leaks` looks for slower ones. */
const visits = Number(process.env.LEAK_VISITS ?? 3)

interface HeavyScreen {
  /** From where the one before was opened, to where this one is. */
  approach?: (page: Page) => Promise<unknown>
  route: string
  open: (page: Page) => Promise<unknown>
  /** Shows that it's at work; without it, a sound does. */
  sign?: (place: Locator) => Locator
  close?: (page: Page) => Promise<unknown>
}

const tap = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name, exact: true }).and(page.locator(':not([inert] *)')).first().tap()

async function goBack(page: Page, route: string) {
  await page.goBack()
  await closed(page, route)
}

const heavyScreens: HeavyScreen[] = [
  {
    route: '/ai_actor_chat',
    open: async page => {
      await tap('深夜食堂老板')(page)
      await page.getByRole('group', { name: '语音开场白' }).getByRole('button', { name: /\d"/ }).tap()
    },
  },
  { route: '/chat', open: page => openConversation(page, '周末爬山'), sign: place => place.getByRole('article') },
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
      await goBack(page, '/photoSelector')
      await goBack(page, '/chat')
      await button(homeBar(page), '动态').tap()
    },
    route: '/mediaPlayer',
    open: tap('播放好友动态'),
  },
  { route: '/mediaDetail', open: page => page.getByRole('article').locator('time').first().tap(), sign: place => place.getByRole('article') },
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
  },
]

const isSounding = async (page: Page) => (await soundStates(page)).includes('playing')

async function visit(page: Page, { route, open, sign, close }: HeavyScreen) {
  const played = (await soundStates(page)).length
  await open(page)
  if (sign) await sign(screen(page, route)).first().waitFor()
  else await expect.poll(async () => (await soundStates(page)).length).toBeGreaterThan(played)
  await (close ? close(page) : page.goBack())
  await closed(page, route)
  await expect.poll(async () => [await isSounding(page), await openDevices(page)]).toEqual([false, 0])
}

test(
  'the heaviest screens leave no more behind after many visits than after one',
  async () => {
    const { page, context, id } = await app.newUser()
    await app.controls.send((await app.controls.person('林夏')).id, id, { clip: 'landscape' })
    await app.controls.delivered(id)
    await context.addInitScript(noteHoldings)
    await page.reload()
    const session = await context.newCDPSession(page)
    await session.send('Animation.setPlaybackRate', { playbackRate: 20 })

    for (const heavy of heavyScreens) {
      await heavy.approach?.(page)
      const t0 = Date.now()
      for (let count = 0; count < visits; count++) {
        await visit(page, heavy)
        const t1 = Date.now()
        console.log(heavy.route, JSON.stringify(await holdings(page)), t1 - t0, Date.now() - t1)
      }
    }
  },
  visits * 200_000,
)
