import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  button,
  drag,
  hold,
  homeBar,
  says,
  screen,
  soundsPlayed,
  soundStates,
  confirmed,
  talk,
  useApp,
} from './app'

const app = useApp()

/** Several items play within one wait, and the built-in voice has to be loaded first. */
const patiently = { timeout: 90_000 }
const journey = 240_000

const player = (page: Page) => screen(page, '/mediaPlayer')
const played = (page: Page) => player(page).getByRole('region', { name: '播放内容' })
const control = (page: Page, name: string) => button(player(page), name)
const rows = (page: Page) => screen(page, '/mediaPlayerList').getByRole('listitem')
const progress = (page: Page) =>
  played(page)
    .getByRole('progressbar', { name: '播放进度' })
    .evaluateAll(lines => lines.map(line => Number(line.ariaValueNow)))

async function openFeed() {
  const phone = await app.newUser()
  await homeBar(phone.page).getByRole('button', { name: '动态', exact: true }).tap()
  await phone.page.getByRole('article').first().waitFor()
  return phone
}

async function pick(page: Page, summary: string) {
  await control(page, '播放列表').tap()
  await rows(page).getByRole('button', { name: summary }).first().tap()
  await played(page).getByText(summary).waitFor()
}

test(
  'the feed is played from a post picked in the list over three videos, untouched, and the list is paged both ways',
  async () => {
    const { page } = await openFeed()
    await button(page, '播放好友动态').tap()
    await played(page).getByText('点赞了动态').waitFor()
    await expect.poll(() => control(page, '上一段').isDisabled()).toBe(true)

    await pick(page, '林夏发布了1段文字和1条视频')
    await played(page).getByText('周一鸣发布了1段文字和1条视频').waitFor(patiently)
    const videos = async () =>
      (await soundsPlayed(page)).filter(({ kind, isMuted }) => kind === 'video' && !isMuted)
    await played(page).getByText('周末爬山记').waitFor(patiently)
    await expect.poll(videos).toMatchObject(Array(3).fill({ state: 'ended' }))

    await control(page, '播放列表').tap()
    await rows(page).and(page.locator('[aria-current=true]')).getByText('张三丰发布了').waitFor()
    await page.mouse.move(180, 600)
    await expect.poll(() => page.mouse.wheel(0, 600).then(() => rows(page).count()), patiently).toBe(26)
    await button(page, '关闭播放列表').tap()
    await control(page, '播放').waitFor()
    await expect.poll(() => soundStates(page)).not.toContain('playing')
  },
  journey,
)

test(
  'a post is dragged into, muted, liked and commented on, and the feed counts the like once',
  async () => {
    const { page } = await openFeed()
    await button(page, '播放好友动态').tap()
    await played(page).getByText('我也要去！').waitFor()
    await control(page, '静音').tap()
    await drag(played(page), 0, -250)
    await expect.poll(async () => (await progress(page)).slice(0, 2)).toEqual([100, 100])
    await expect.poll(() => soundStates(page)).not.toContain('playing')

    await control(page, '评论和点赞').tap()
    await button(page, '点赞').tap()
    await played(page)
      .getByText(/^你、.*点赞了动态$/)
      .first()
      .waitFor()
    await app.controls.reply({ path: '/chat/add_media_ai_audio_chat', code: 6000, msg: '稍后再试' })
    await confirmed(page, () => talk(page))
    await says(page, '稍后再试')
    await control(page, '评论和点赞').tap()
    await button(page, '输入文字生成AI语音').tap()
    await confirmed(page, () => button(page, '发送').tap())
    await played(page).getByText('你发送了1条语音').waitFor()

    await control(page, '关闭').tap()
    await player(page).waitFor({ state: 'detached' })
    await page.getByRole('article').first().getByRole('button', { name: '4人点赞' }).waitFor()
  },
  journey,
)

test(
  'a held post is played from there, and a profile plays its owner’s posts alone',
  async () => {
    const { page } = await openFeed()
    await hold(page.getByRole('button', { name: /^雨停了/ }), button(page, '播放'))
    await button(page, '播放').tap()
    await player(page).getByText('好友动态').waitFor()
    await control(page, '评论和点赞').tap()
    await button(page, '更多').tap()
    await page.getByRole('menuitem', { name: '前往TA的主页' }).tap()
    await screen(page, '/user_profile').getByRole('button', { name: '播放动态' }).first().tap()
    await player(page).getByText('个人动态').waitFor()
    await control(page, '下一段').tap()
    await played(page).getByText('随手拍的，光很好看。').waitFor()
    await control(page, '播放列表').tap()
    await expect
      .poll(() => rows(page).allTextContents())
      .toEqual(Array(4).fill(expect.stringMatching(/^李小雨发布了/)))
  },
  journey,
)
