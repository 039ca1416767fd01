import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  button,
  chooseFiles,
  closed,
  drag,
  openConversation,
  says,
  screen,
  soundsPlayed,
  useApp,
} from './app'

const app = useApp()

const asset = (name: string) => `sandbox/assets/${name}`
const statusBar = (page: Page) => page.locator('meta[name=theme-color]').getAttribute('content')

/** Taps the viewer's save button, and gives what arrives among the user's downloads. */
async function save(page: Page) {
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, '保存').tap()])
  // Nothing that its sender could have chosen.
  expect(download.suggestedFilename()).toMatch(/^zelmar_\d+\.(jpg|png|webp|mp4)$/)
  return readFile(await download.path())
}

test('of two imported photos the one that was looked at and selected is sent; the friend opens and saves it', async () => {
  const { page, id, name } = await app.newUser()
  const friend = await app.newUser()
  await app.controls.write(friend.id, id, '发张照片看看')
  await openConversation(page, friend.name)
  await button(page, '发送图片').tap()
  await chooseFiles(button(page, '从手机添加照片'), [asset('city.jpg'), asset('lake.jpg')])
  // The newest stands first. Only one can be sent, so neither is selected yet.
  await button(page, '照片 2').waitFor()
  await button(page, '照片 1').tap()
  const preview = screen(page, '/photosPreview')
  await preview.getByRole('checkbox', { checked: false }).tap()
  await button(preview, '发送').tap()
  await button(screen(page, '/chat'), '图片').waitFor()

  await openConversation(friend.page, name)
  await button(friend.page, '图片').tap()
  expect((await save(friend.page)).equals(await readFile(asset('lake.jpg')))).toBe(true)
  await says(friend.page, '图片已保存到相册')
  await expect.poll(() => statusBar(friend.page)).toBe('#000000')
  await friend.page.touchscreen.tap(180, 390)
  await closed(friend.page, '/imageDetail')
  await expect.poll(() => statusBar(friend.page)).toBe('#ffffff')
})

test('a photo is taken and sent, stays in the album, and leaves no camera open', async () => {
  const { page, id } = await app.newUser()
  await app.controls.write((await app.controls.person('林夏')).id, id, '你在哪儿？')
  await openConversation(page, '林夏')
  await button(page, '发送图片').tap()
  await button(page, '拍照').tap()
  const camera = screen(page, '/takePicture')
  await button(camera, '拍照').tap({ trial: true })
  const stream = await camera
    .locator('video')
    .evaluateHandle((video: HTMLVideoElement) => video.srcObject as MediaStream)
  await button(camera, '拍照').tap()
  await button(screen(page, '/photosPreview'), '发送').tap()

  await button(screen(page, '/chat'), '图片').tap()
  expect((await save(page)).subarray(0, 3).toString('hex')).toBe('ffd8ff')
  await expect.poll(() => stream.evaluate(({ active }) => active)).toBe(false)
  await button(screen(page, '/imageDetail'), '关闭').tap()
  await button(page, '发送图片').tap()
  await button(page, '照片 1').waitFor()
})

test('a video plays without sound, is moved on by its track, saved, and left by the back button', async () => {
  const { page, id } = await app.newUser()
  await app.controls.send((await app.controls.person('林夏')).id, id, { clip: 'portrait' })
  await openConversation(page, '林夏')
  await button(page, '视频').tap()
  const viewer = screen(page, '/videoDetail')
  const sounds = () => soundsPlayed(page)
  await expect.poll(sounds).toMatchObject([{ kind: 'video', isMuted: true, state: 'playing' }])
  await button(viewer, '打开声音').tap()
  await button(viewer, '静音').waitFor()

  // From the middle of the track to seven eighths of it, and so of four seconds.
  const track = viewer.getByRole('slider').locator('..')
  await drag(track, ((await track.boundingBox())!.width * 3) / 8, 0)
  const position = () => viewer.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(position).toBeCloseTo(3.5, 1)
  await viewer.getByText('0:03/0:04').waitFor()
  await expect.poll(sounds).toMatchObject([{ state: 'stopped' }])

  expect((await save(page)).equals(await readFile(asset('portrait.mp4')))).toBe(true)
  await says(page, '视频已保存到相册')
  await button(viewer, '播放').tap()
  await expect.poll(async () => (await sounds())[1]).toMatchObject({ isMuted: false, state: 'playing' })
  await page.goBack()
  await viewer.waitFor({ state: 'detached' })
  await expect.poll(async () => (await sounds()).at(-1)).toMatchObject({ state: 'stopped' })
  await button(page, '发送图片').tap({ trial: true })
})
