import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { AudioType } from '../src/model/enum/enums'
import { button, chooseFiles, hold, homeBar, says, screen, talk, useApp } from './app'

const app = useApp()

const composer = (page: Page) => screen(page, '/addMedia')
const progress = (page: Page) => page.getByRole('dialog', { name: '正在发布动态' })
const newestPost = (page: Page) => screen(page, '/home').getByRole('article').first()
const published = async () =>
  (await app.controls.log('request', '/media/add_ai_media')).map(({ body }) => body)

async function openComposer(page: Page) {
  await button(homeBar(page), '动态').tap()
  await button(page, '发动态').tap()
}

async function addPhotos(page: Page, ...names: string[]) {
  await button(page, '添加图片').tap()
  await chooseFiles(
    button(page, '从手机添加照片'),
    names.map(name => `sandbox/assets/${name}.jpg`),
  )
  await page
    .getByRole('checkbox', { checked: true })
    .nth(names.length - 1)
    .waitFor()
  await screen(page, '/photoSelector').getByRole('button', { name: /^添加/ }).tap()
  await button(composer(page), `图片${names.length}`).waitFor()
}

test('a voice with three photos is published for a friend to see, and then kept from him', async () => {
  const { page, id, name } = await app.newUser()
  const friend = await app.controls.newUser()
  const seenByFriend = async () => {
    const body = { mediaUserId: id, lastScore: '', size: 10 }
    return (await app.controls.as<{ medias: unknown[] }>(friend.id, '/media/get_user_medias', body)).medias
  }
  await openComposer(page)
  await button(page, '发布').tap()
  await says(page, '请添加语音、视频或图片')
  await talk(page)
  await button(page, '移除语音').waitFor()
  await addPhotos(page, 'city', 'lake', 'tea')
  await button(page, '添加图片').tap()
  await says(page, '最多选择3张图片')
  await button(page, '发布').tap()

  await composer(page).waitFor({ state: 'detached' })
  await newestPost(page).getByText('1/3').waitFor()
  await expect.poll(() => newestPost(page).getAttribute('aria-label')).toBe(`${name}的动态`)
  expect((await published()).at(-1)).toMatchObject({ audioType: AudioType.Raw, albumCount: 3 })
  expect(await seenByFriend()).toHaveLength(1)

  await button(newestPost(page), '公开').tap()
  await page.getByRole('radio', { name: '仅自己可见' }).tap()
  await button(page, '修改').tap()
  await button(newestPost(page), '仅自己可见').waitFor()
  expect(await seenByFriend()).toEqual([])
})

test('an upload that is called off publishes nothing and keeps the draft; leaving asks first', async () => {
  const { page } = await app.newUser()
  const before = (await published()).length
  await openComposer(page)
  await addPhotos(page, 'lake')
  // The transfer never ends by itself.
  await page.context().route('**/album/0?*', () => {})

  for (const cancel of [() => button(progress(page), '返回').tap(), () => page.goBack()]) {
    const isPut = (request: { method(): string }) => request.method() === 'PUT'
    await Promise.all([page.waitForRequest(isPut), button(page, '发布').tap()])
    await Promise.all([page.waitForEvent('requestfailed', isPut), cancel()])
    await progress(page).waitFor({ state: 'detached' })
    await button(composer(page), '图片1').waitFor()
  }

  await page.goBack()
  await button(page.getByRole('alertdialog', { name: '确定退出编辑当前动态页面？' }), '确定').tap()
  await composer(page).waitFor({ state: 'detached' })
  expect(await published()).toHaveLength(before)
})

test('the video button leads to the camera, and a recorded clip to its preview', async () => {
  const { page } = await app.newUser()
  await openComposer(page)
  await button(page, '添加视频').tap()
  await screen(page, '/mediaVideoSelector').getByRole('button', { name: /^拍/ }).tap()
  await hold(button(page, '按住拍摄'), page.getByRole('progressbar', { name: '拍摄进度' }))
  const preview = screen(page, '/mediaVideoPreview')
  await button(preview, '下一步').waitFor()
  await button(preview, '返回').tap()
  await button(screen(page, '/camera'), '关闭').tap()
  await button(page, '视频 1').waitFor()
  await expect.poll(() => page.getByRole('button', { name: /^视频 \d/ }).count()).toBe(1)
})
