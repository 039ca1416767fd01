import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, closed, drag, homeBar, screen, touch, useApp } from './app'

const app = useApp()

const searchField = (page: Page, route: string) =>
  screen(page, route).getByRole('searchbox', { name: '搜索' })

test('friends stand under their letters; the strip jumps, the bar follows, and a search finds a remark', async () => {
  const { page } = await app.newUser({ name: '田甜' })
  await button(page, '好友').tap()
  const strip = page.getByRole('group', { name: '字母索引' })
  const bar = page.getByRole('status', { name: '当前字母' })
  await expect.poll(() => strip.textContent()).toBe('ACLPTYZ#')
  expect(await bar.count()).toBe(0)

  await button(page, 'L').tap()
  await expect.poll(() => bar.textContent()).toBe('L')
  const letterRow = await page.getByRole('heading', { name: 'L', exact: true }).boundingBox()
  expect(letterRow!.y).toBeCloseTo((await bar.boundingBox())!.y, -0.5)
  await page.mouse.move(150, 300)
  await page.mouse.wheel(0, -40)
  await expect.poll(() => bar.textContent()).toBe('C')

  await searchField(page, '/home').fill('没有这个人')
  await page.getByText('无结果').waitFor()
  await searchField(page, '/home').fill('鹏')
  // The keyboard opens, and covers the bar in place of lifting it over the results.
  await page.setViewportSize({ width: 360, height: 480 })
  await expect.poll(async () => (await homeBar(page).boundingBox())!.y).toBeGreaterThan(480)
  await button(page, '鹏哥').tap()
  await screen(page, '/user_profile').waitFor()
})

test('a friend group is created, loses a member, is renamed and deleted', async () => {
  const { page, id } = await app.newUser()
  const onServer = async () => {
    const path = '/group/get_groups_with_members'
    const { groups } = await app.controls.as<{ groups: { name: string; memberIds: string[] }[] }>(id, path)
    return groups.map(({ name, memberIds }) => `${name} ${memberIds.length}`)
  }
  const row = (route: string, name: string) => screen(page, route).getByRole('group', { name, exact: true })
  const swipeAway = async (route: string, name: string) => {
    await drag(row(route, name), -120, 0)
    await row(route, name).getByRole('button', { name: '删除' }).tap()
    await row(route, name).waitFor({ state: 'detached' })
  }
  await button(page, '好友').tap()
  await button(page, '分组').tap()
  await button(page, '添加分组').tap()
  await page.getByLabel('分组名称').fill('同事')
  await button(page, '添加分组成员').tap()
  for (const name of ['陈晨', 'Alice']) await page.getByRole('checkbox', { name }).tap()
  await searchField(page, '/friendsSelector').fill('赵')
  await page.getByRole('checkbox', { name: '赵敏' }).tap()
  await button(page, '确定').tap()
  await page.getByText('分组成员(3)').waitFor()
  await button(page, '完成').tap()
  await expect.poll(onServer).toContain('同事 3')

  await row('/groupList', '同事').getByText('3人').tap()
  await swipeAway('/editGroup', '陈晨')
  await screen(page, '/editGroup').getByLabel('分组名称').fill('老同事')
  await screen(page, '/editGroup').getByText('完成').tap()
  await row('/groupList', '老同事').getByText('2人').waitFor()
  expect(await onServer()).toContain('老同事 2')

  await swipeAway('/groupList', '老同事')
  await expect.poll(onServer).not.toContain('老同事 2')

  // Of this group's members only 孙悦 is no friend, and she wants to be asked.
  await row('/groupList', '球友').getByText('3人').tap()
  await button(page, '加好友').tap()
  await screen(page, '/addFriendRequest').waitFor()
})

test('a swipe from the edge closes an open row first, and then the screen', async () => {
  const { page } = await app.newUser()
  await button(page, '好友').tap()
  await button(page, '分组').tap()
  const row = screen(page, '/groupList').getByRole('group').first()
  const swipe = async () => {
    const finger = await touch(row, 5)
    await finger.moveBy(250, 0)
    const { x } = (await screen(page, '/groupList').boundingBox())!
    await finger.lift()
    return Math.round(x)
  }
  await drag(row, -120, 0)
  await row.and(page.locator('[style*="--slide: 1"]')).waitFor()
  expect(await swipe()).toBe(0)
  await row.and(page.locator('[style*="--slide: 0"]')).waitFor()
  expect(await swipe()).toBe(250)
  await closed(page, '/groupList')
})
