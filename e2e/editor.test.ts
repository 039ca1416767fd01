import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, drag, homeBar, says, screen, useApp } from './app'
import { addFromPhone, bar, nearItsStart, openEditor, tool } from './editing'

const app = useApp()

const clipAction = (page: Page, name: string) => button(page.getByRole('toolbar', { name: '片段操作' }), name)
const lasts = (page: Page, clock: string) => page.getByRole('timer').getByText(`/ ${clock}`).waitFor()

/** The middle of something, in parts of the square picture. */
async function placeOnPicture(target: Locator) {
  const picture = (await target.page().getByRole('img', { name: '视频画面' }).boundingBox())!
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: (x + width / 2 - picture.x) / picture.width, y: (y + height / 2 - picture.y) / picture.height }
}

/** Runs in the page: what a video file holds, with the brightness of some places after a second. */
async function inspect({ url, places }: { url: string; places: { x: number; y: number }[] }) {
  const file = await (await fetch(url)).blob()
  const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(await file.arrayBuffer())
  const video = Object.assign(document.createElement('video'), {
    src: URL.createObjectURL(file),
    currentTime: 1,
  })
  await new Promise(resolve => (video.onseeked = resolve))
  const side = video.videoWidth
  const context = new OffscreenCanvas(side, side).getContext('2d')!
  context.drawImage(video, 0, 0)
  return {
    size: [side, video.videoHeight],
    seconds: Math.round(video.duration),
    hasSound: sound.getChannelData(0).some(sample => Math.abs(sample) > 0.02),
    areLit: places.map(
      ({ x, y }) => Math.max(...context.getImageData(x * side, y * side, 1, 1).data.slice(0, 3)) > 40,
    ),
  }
}

test('a clip gets a picture that is moved and copied, and a text; exported and published, the post shows it so', async () => {
  const page = await openEditor(await app.newUser())
  await tool(page, '贴纸').tap()
  await page.getByRole('tab', { name: '相册' }).tap()
  await addFromPhone(page.getByRole('tabpanel', { name: '相册' }), 'lake.jpg')
  await bar(page, '图片').waitFor()
  await page.goBack()

  // The clip is wide, so the picture is black above and below it.
  const frames = page.getByRole('main').getByRole('group', { name: '图片' })
  await drag(button(frames, '图片'), -100, 225)
  await button(frames, '复制').tap()
  await frames.nth(1).waitFor()
  await drag(button(frames.nth(1), '图片'), 190, -290)
  const [below, above] = [await placeOnPicture(frames.first()), await placeOnPicture(frames.last())]
  const middle = { x: 0.5, y: 0.5 }
  const places = [below, above, { x: above.x, y: below.y }, { x: 0.5, y: 0.18 }, { x: 0.2, y: 0.5 }, middle]

  // A black box, which nobody has confirmed yet.
  await tool(page, '文字').tap()
  await page.keyboard.insertText('█')
  await button(page, '下一步').tap()
  await page.getByRole('progressbar', { name: '正在处理视频' }).waitFor()
  await screen(page, '/editVideo').waitFor({ state: 'detached', timeout: 120_000 })
  await button(page, '播放视频').waitFor()
  await button(page, '发布').tap()
  await homeBar(page).waitFor()

  const video = page.getByRole('article').first().locator('video[src]')
  const url = (await video.getAttribute('src'))!
  expect(await page.evaluate(inspect, { url, places })).toEqual({
    size: [720, 720],
    seconds: 4,
    hasSound: true,
    areLit: [true, true, false, false, true, false],
  })
}, 240_000)

test('a clip is added through its preview; deleting the last one leads back to the choice of clips, over the draft', async () => {
  const page = await openEditor(await app.newUser())
  await bar(page, '视频 1').tap(nearItsStart)
  await clipAction(page, '分割').tap()
  await says(page, '分割距离太近')

  await clipAction(page, '添加').tap()
  await page.getByRole('button', { name: '添加', disabled: true }).waitFor()
  await button(screen(page, '/mediaVideoSelector'), '视频 1').tap()
  await button(screen(page, '/mediaVideoPreview'), '添加').tap()
  await lasts(page, '00:08')

  await button(screen(page, '/editVideo'), '取消').tap()
  await button(page.getByRole('alertdialog', { name: '确定退出编辑视频页面？' }), '取消').tap()

  await bar(page, '视频 1').tap(nearItsStart)
  await clipAction(page, '删除').tap()
  await lasts(page, '00:04')
  // It would now mean the next clip.
  await clipAction(page, '删除').waitFor({ state: 'detached' })
  await bar(page, '视频 1').tap(nearItsStart)
  await clipAction(page, '删除').tap()
  await screen(page, '/editVideo').waitFor({ state: 'detached' })
  await button(screen(page, '/mediaVideoSelector'), '取消').tap()
  await expect
    .poll(() => screen(page, '/addMedia').getByRole('button', { name: '添加视频' }).isVisible())
    .toBe(true)
})
