import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Asset } from '../sandbox/demo_messages'
import {
  button,
  chooseFiles,
  drag,
  hold,
  openConversation,
  screen,
  soundsPlayed,
  soundStates,
  talk,
  confirmed,
  useApp,
} from './app'

const app = useApp()

/** Several items play within one wait, and the built-in voice has to be loaded first. */
const patiently = { timeout: 60_000 }
const journey = 180_000

const player = (page: Page) => screen(page, '/chatPlayer')
const list = (page: Page) => player(page).getByRole('region', { name: '播放内容' })
const control = (page: Page, name: string) => button(player(page), name)
const progress = (page: Page) =>
  list(page)
    .getByRole('progressbar', { name: '播放进度' })
    .evaluateAll(lines => lines.map(line => Number(line.ariaValueNow)))

/** Opens the player on what a new friend has sent. */
async function play(...messages: (string | Asset)[]) {
  const [{ page, id }, friend] = [await app.newUser(), await app.controls.newUser()]
  for (const message of messages)
    await (typeof message === 'string'
      ? app.controls.write(friend.id, id, message)
      : app.controls.send(friend.id, id, message))
  await app.controls.delivered(id)
  await openConversation(page, friend.name)
  await page.getByRole('button', { name: /^播放对话/ }).tap()
  await list(page).waitFor()
  return { page, id, friend }
}

test(
  'summary, voice and text play untouched and once each, and so does a message that arrives at the end',
  async () => {
    const { page, id, friend } = await play({ voice: 'short' }, '你好呀')
    await list(page).getByText('发送了1条语音和1段文字').waitFor()
    await expect.poll(() => soundStates(page), patiently).toEqual(['ended', 'ended', 'ended'])
    await expect.poll(() => progress(page)).toEqual([100, 100, 100])
    await expect.poll(() => control(page, '下一段').isDisabled()).toBe(true)

    await app.controls.send(friend.id, id, { voice: 'morning' })
    await expect.poll(() => soundStates(page), patiently).toEqual(Array(5).fill('ended'))
    expect((await soundsPlayed(page)).at(-1)!.duration).toBeCloseTo(4.9, 1)
    await control(page, '上一段').tap()
    await list(page).getByText('你好呀').waitFor()
    await control(page, '关闭').tap()
    await player(page).waitFor({ state: 'detached' })
    await expect.poll(() => soundStates(page)).not.toContain('playing')
  },
  journey,
)

test(
  'a voice is dragged into, paused, muted and skipped',
  async () => {
    const { page } = await play({ voice: 'story' }, { picture: 'tea' })
    const voices = async () => (await soundsPlayed(page)).filter(({ duration }) => duration > 59)
    await control(page, '暂停').tap()
    await drag(list(page), 0, -150)
    await expect.poll(async () => (await progress(page))[1]).toBeGreaterThan(5)
    await expect.poll(() => soundStates(page)).not.toContain('playing')

    await control(page, '播放').tap()
    await expect.poll(async () => (await voices()).at(-1)?.state, patiently).toBe('playing')
    expect((await voices()).at(-1)!.startedAt).toBeGreaterThan(3)

    await control(page, '静音').tap()
    await expect.poll(() => soundStates(page)).not.toContain('playing')
    const muted = (await progress(page))[1]!
    await expect.poll(async () => (await progress(page))[1], patiently).toBeGreaterThan(muted)
    await control(page, '下一段').tap()
    await list(page).getByText('发送了1张图片').waitFor()
  },
  journey,
)

test(
  'pictures and videos play in turn, each video with its sound, and the strip is dragged back',
  async () => {
    const { page } = await play({ clip: 'landscape' }, { picture: 'lake' }, { clip: 'portrait' })
    const videos = async () => (await soundsPlayed(page)).filter(({ kind }) => kind === 'video')
    const played = { state: 'ended', isMuted: false }
    await expect.poll(videos, patiently).toMatchObject([played, played])

    await drag(list(page).getByRole('list', { name: '图片和视频' }), 170, 0)
    await expect.poll(async () => (await videos()).length, patiently).toBeGreaterThan(2)
  },
  journey,
)

test(
  'the user answers with a recording, which is confirmed, and played when the player goes on',
  async () => {
    const { page } = await play('在吗')
    await control(page, '回复').tap()
    await confirmed(page, () => talk(page))
    await control(page, '播放').tap()
    await list(page).getByText('你发送了1条语音').waitFor(patiently)
    expect(await list(page).getByRole('img', { name: '发送失败' }).count()).toBe(0)
  },
  journey,
)

test(
  'a held message is played from there',
  async () => {
    const { page } = await play('第一句', '第二句')
    await page.goBack()
    await hold(
      screen(page, '/chat').getByRole('listitem').filter({ hasText: '第二句' }),
      button(page, '播放'),
    )
    await button(page, '播放').tap()
    await list(page).getByText('发送了1段文字').waitFor()
    expect(await list(page).getByText(/第.句/).allTextContents()).toEqual(['第二句'])
  },
  journey,
)

test(
  'a picture that is picked in the player is sent once, and confirmed',
  async () => {
    const { page, friend } = await play('发张照片看看')
    await control(page, '回复').tap()
    await button(page, '发送图片').last().tap()
    await chooseFiles(button(page, '从手机添加照片'), 'sandbox/assets/lake.jpg')
    await page.getByRole('checkbox', { checked: true }).waitFor()
    await confirmed(page, () => screen(page, '/photoSelector').getByRole('button', { name: /^发送/ }).tap())
    await control(page, '播放').tap()
    await list(page).getByText('你发送了1张图片').waitFor(patiently)
    const sent = await app.controls.log('request', '/chat/add_image_chat')
    expect(sent).toMatchObject([{ body: { sessionId: friend.id } }])
  },
  journey,
)
