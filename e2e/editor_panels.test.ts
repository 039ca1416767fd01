import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, drag, hold, soundsPlayed, useApp } from './app'
import { addFromPhone, bar, dismiss, nearItsStart, openEditor, tool } from './editing'

const app = useApp()

const choice = (page: Page, name: string) => page.getByRole('radio', { name, exact: true })

test('a text in a downloaded font is animated and changed; a filter, a sticker and a photo are added', async () => {
  const page = await openEditor(await app.newUser())
  const font = page.getByRole('button', { name: '站酷快乐体', pressed: true })
  await tool(page, '文字').tap()
  const field = page.getByLabel('请输入文字')
  await field.waitFor()
  // The phone's keyboard opens, and the back button closes it.
  await page.setViewportSize({ width: 360, height: 480 })
  // The page hears of its sizes once a frame: of two quick changes it would notice none.
  await page.waitForFunction(
    () => parseFloat(document.documentElement.style.getPropertyValue('--keyboard')) > 0,
  )
  await page.setViewportSize({ width: 360, height: 780 })
  await field.waitFor({ state: 'detached' })
  await tool(page, '文字').tap()
  await page.getByRole('tab', { name: '字体' }).tap()
  await button(page, '站酷快乐体').tap()
  await font.waitFor()
  // The field has kept the focus through those taps.
  await page.keyboard.insertText('👨‍👩‍👧看海')
  await page.getByRole('img', { name: '预览 👨‍👩‍👧', exact: true }).waitFor()
  await button(page, '确定').tap()

  await bar(page, '👨‍👩‍👧看海').tap(nearItsStart)
  await button(page, '动画').tap()
  await choice(page, '掉落').tap()
  await dismiss(page)
  await button(page, '动画').tap()
  await expect.poll(() => choice(page, '掉落').isChecked()).toBe(true)
  await dismiss(page)
  await button(page, '修改').tap()
  await font.waitFor()
  await page.keyboard.insertText('去')
  await page.keyboard.press('Enter')
  await bar(page, '👨‍👩‍👧看海去').waitFor()

  await tool(page, '滤镜').tap()
  await expect.poll(() => button(page, '确定').isDisabled()).toBe(true)
  await choice(page, '柠檬').locator('img').waitFor()
  await drag(choice(page, '柠檬'), -150, 0)
  await page.getByRole('radio', { name: '无滤镜', checked: false }).waitFor()
  await choice(page, '奶白').tap()
  await button(page, '确定').tap()
  await bar(page, '奶白').waitFor()

  await tool(page, '贴纸').tap()
  await button(page, '贴纸 3').locator('img').tap()
  await page.getByRole('tab', { name: '相册' }).tap()
  await addFromPhone(page.getByRole('tabpanel', { name: '相册' }), 'tea.jpg')
  await expect.poll(() => bar(page, '图片').count()).toBe(2)
}, 180_000)

test('a music is trimmed and used, a voice-over recorded, a clip quietened and given a transition', async () => {
  const page = await openEditor(await app.newUser())
  const lastSound = async () => (await soundsPlayed(page)).findLast(({ kind }) => kind === 'audio')
  await tool(page, '音乐').tap()
  await button(page, '试听星空八音盒').tap()
  await expect.poll(lastSound).toMatchObject({ state: 'playing' })
  await drag(page.getByRole('slider', { name: '音乐开始的位置' }), -120, 0)
  await page.getByRole('tab', { name: '音效' }).tap()
  await expect.poll(lastSound).toMatchObject({ state: 'stopped' })
  // Folded meanwhile, it still knows where the cut begins.
  await page.getByRole('tab', { name: '音乐' }).tap()
  await button(page, '试听星空八音盒').tap()
  await expect.poll(lastSound).toMatchObject({ state: 'playing' })
  expect((await lastSound())?.startedAt).toBeGreaterThan(1)
  await button(page, '使用').tap()
  await bar(page, '星空八音盒').waitFor()
  await expect.poll(lastSound).toMatchObject({ state: 'stopped' })

  await tool(page, '录音').tap()
  const ring = page.getByRole('progressbar', { name: '录音时长' })
  await hold(
    button(page, '按住录音'),
    ring.and(page.locator(':not([aria-valuenow="0"], [aria-valuenow="1"])')),
  )
  await bar(page, '录音').waitFor()

  const slider = page.getByRole('slider', { name: '音量' })
  await bar(page, '视频 1').tap(nearItsStart)
  await button(page, '音量').tap()
  await drag(slider, -150, 0)
  await dismiss(page)
  await button(page, '音量').tap()
  await expect.poll(() => slider.getAttribute('aria-valuenow')).toBe('0')
  await dismiss(page)

  await button(page, '复制').tap()
  await page.goBack()
  await bar(page, '转场 1：无').tap()
  await choice(page, '下滑').tap()
  await dismiss(page)
  await bar(page, '转场 1：下滑').waitFor()
}, 180_000)
