import type { Locator, Page } from 'playwright-core'
import { button, chooseFiles, homeBar, screen } from './steps'

// Steps in the video editor.

export const tool = (page: Page, name: string) =>
  button(page.getByRole('toolbar', { name: '编辑工具' }), name)
export const bar = (page: Page, name: string) => button(page.getByRole('group', { name: '时间轴' }), name)
/** A bar may reach beyond the screen. */
export const nearItsStart = { position: { x: 30, y: 12 } }

export async function addFromPhone(place: Locator, asset: string) {
  await chooseFiles(place.getByText('从手机添加'), `sandbox/assets/${asset}`)
}

/** From the home screen, with a clip of four seconds. */
export async function openEditor({ page }: { page: Page }) {
  await button(homeBar(page), '动态').tap()
  await button(page, '发动态').tap()
  await button(page, '添加视频').tap()
  const selector = screen(page, '/mediaVideoSelector')
  await addFromPhone(selector, 'landscape.mp4')
  await selector.getByRole('checkbox', { checked: true }).waitFor()
  await button(selector, '下一步').tap()
  await bar(page, '视频 1').waitFor()
  return page
}

/** Taps beside the floating panel. */
export async function dismiss(page: Page) {
  await page.touchscreen.tap(60, 100)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}
