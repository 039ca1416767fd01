import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, conversationRow, drag, hold, homeBar, says, screen, signIn, useApp } from './app'

const app = useApp()

const rows = (page: Page) => page.getByRole('region', { name: '消息与通知' }).getByRole('group')

async function firstRow(page: Page) {
  await page.getByRole('heading', { name: '消息与通知' }).scrollIntoViewIfNeeded()
  return rows(page).first().getAttribute('aria-label')
}

/** The number on the tab, also where only "⋯" is drawn. */
async function unread(page: Page) {
  const [label] = await homeBar(page)
    .getByLabel('条未读')
    .evaluateAll(badges => badges.map(badge => badge.ariaLabel))
  return parseInt(label ?? '0')
}

async function act(page: Page, title: string, action: '未读' | '设置') {
  const row = await conversationRow(page, title)
  await drag(row, -130, 0)
  await row.getByRole('button', { name: action, exact: true }).tap()
}

async function choose(page: Page, title: string, entry: string) {
  await act(page, title, '设置')
  await page.getByRole('menuitem', { name: entry, exact: true }).tap()
  await page.getByRole('menu').waitFor({ state: 'detached' })
}

test('a conversation is pinned, muted, hidden, deleted and marked unread, and the tab counts along', async () => {
  const { page, context, id } = await app.newUser()
  const [lin, zhou] = [await app.controls.person('林夏'), await app.controls.person('周一鸣')]
  for (const text of ['在吗', '来听我弹吉他']) await app.controls.write(lin.id, id, text)
  await app.controls.write(zhou.id, id, '你好')
  await expect.poll(() => firstRow(page)).toBe('周一鸣')
  // The tab counts after the list has been drawn; a start counts anew.
  await page.reload()
  await expect.poll(() => unread(page)).toBeGreaterThan(3)
  const all = await unread(page)
  const counts = (count: number) => expect.poll(() => unread(page)).toBe(count)
  const shows = async (label: string) => (await conversationRow(page, '林夏')).getByLabel(label).waitFor()

  await context.setOffline(true)
  await choose(page, '林夏', '置顶对话框')
  await says(page, '网络')
  expect(await firstRow(page)).toBe('周一鸣')
  await context.setOffline(false)
  await choose(page, '林夏', '置顶对话框')
  await expect.poll(() => firstRow(page)).toBe('林夏')

  await choose(page, '林夏', '消息免打扰')
  await (await conversationRow(page, '林夏')).getByText('2条消息').waitFor()
  await counts(all - 2)
  await page.reload()
  await shows('免打扰')
  await choose(page, '林夏', '消息提醒')
  await counts(all)

  await choose(page, '林夏', '隐藏对话框')
  await counts(all - 2)
  expect(await firstRow(page)).toBe('周一鸣')
  await app.controls.write(lin.id, id, '人呢')
  await shows('3条未读')

  await choose(page, '林夏', '删除聊天记录')
  await counts(all - 2)
  await app.controls.write(lin.id, id, '算了')
  await shows('1条未读')

  await (await conversationRow(page, '林夏')).tap()
  await screen(page, '/chat').getByText('算了').waitFor()
  await page.goBack()
  await expect.poll(async () => (await conversationRow(page, '林夏')).getByLabel('1条未读').count()).toBe(0)
  await counts(all - 2)
  await act(page, '林夏', '未读')
  await shows('1条未读')
  await counts(all - 1)
})

test('a held row leads to a menu that can be pulled down, a voice is cloned, and a strip leads to its list at its end', async () => {
  const { page } = await app.newUser()
  const row = await conversationRow(page, '张三')
  await hold(row, row.and(page.locator('[style*="--slide: 1"]')))
  await row.getByRole('button', { name: '设置' }).tap()
  const menu = page.getByRole('menu')
  await drag(menu, 0, 150)
  await menu.waitFor({ state: 'detached' })
  expect(await screen(page, '/chat').count()).toBe(0)

  const voices = page.getByRole('group', { name: 'AI语音机器人' })
  await voices.waitFor()
  const before = await voices.getByRole('button').count()
  await button(page, '克隆声音').tap()
  await expect.poll(() => voices.getByRole('button').count()).toBe(before + 1)

  // The browser's own scrolling to the end opens nothing.
  const actors = page.getByRole('group', { name: 'AI角色' })
  await actors.getByRole('button').last().scrollIntoViewIfNeeded()
  await drag(actors, 150, 0)
  await expect.poll(() => actors.evaluate(strip => strip.scrollLeft)).toBe(0)
  expect(await screen(page, '/ai_actor_list').count()).toBe(0)
  await drag(actors, -170, 0)
  await screen(page, '/ai_actor_list').waitFor()
})

test('after a sign-in and at a start the conversations stand where they stay, however late the sections above them come', async () => {
  const { page } = await app.openPhone()
  const { account } = await app.controls.newUser()
  const list = page.getByRole('region', { name: '消息与通知' })
  const top = async () => (await list.boundingBox())!.y
  for (const begin of [() => signIn(page, account), () => page.reload()]) {
    await app.controls.reply({ path: '/actor/get_head_actors_recommend', delayMs: 1000 })
    const late = page.waitForResponse('**/actor/get_head_actors_recommend')
    await begin()
    await list.getByRole('group').first().waitFor()
    const first = await top()
    await late
    await page.waitForTimeout(100)
    expect(await top()).toBe(first)
    await page.waitForFunction(() => localStorage.getItem('aiSections')?.includes('speaker'))
  }
})
