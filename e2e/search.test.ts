import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { SessionType } from '../src/model/enum/enums'
import { button, closed, openConversation, screen, useApp } from './app'

const app = useApp()

const tap = (page: Page, route: string, name: string | RegExp) =>
  screen(page, route).getByRole('button', { name }).first().tap()
const type = (page: Page, route: string, text: string) =>
  screen(page, route).getByRole('searchbox').fill(text)

async function back(page: Page, route: string, name = '返回') {
  await tap(page, route, name)
  await closed(page, route)
}

/** Turns the wheel over the screen until something is drawn. */
async function scrollTo(target: Locator, down: number) {
  const { mouse } = target.page()
  await mouse.move(180, 400)
  await expect.poll(() => mouse.wheel(0, down).then(() => target.count())).toBe(1)
}

test('a search from the list finds people, groups and messages, and hands what it lacks to the server', async () => {
  const { page } = await app.newUser()
  const section = (name: string) => screen(page, '/search').getByRole('region', { name, exact: true })
  await button(page, '搜索').tap()
  await button(page, '前往我的好友列表').waitFor()
  await type(page, '/search', '小')
  await section('非好友').getByText('冯小小').waitFor()
  await section('聊天记录').getByText('我们小区').waitFor()
  await section('好友').getByText('李小雨').tap()
  await screen(page, '/user_profile').waitFor()
  await page.goBack()

  await section('群聊').getByText('查看更多').tap()
  await expect.poll(() => screen(page, '/searchByType').getByText('包含:').count()).toBeGreaterThan(3)
  await tap(page, '/searchByType', '饭搭子')
  await back(page, '/chat')
  await back(page, '/searchByType', '取消')

  await type(page, '/search', 'sunyue@example.com')
  await tap(page, '/search', '尝试网络查找')
  await tap(page, '/searchUser', '孙悦')
  await screen(page, '/user_profile').getByText('加我之前先打个招呼吧。').waitFor()
})

test('a found message opens at the top of its conversation, which reads on in both directions', async () => {
  const { page, id } = await app.newUser()
  const friend = await app.controls.person('陈晨')
  for (let number = 0; number < 150; number++)
    await app.controls.write(friend.id, id, number === 75 ? '钥匙在门垫下' : `第${number}句`)
  await app.controls.delivered(id)

  await button(page, '搜索').tap()
  await type(page, '/search', '句')
  await tap(page, '/search', '149条相关聊天记录')
  await scrollTo(screen(page, '/keyChats').getByText('第0句'), 1500)
  await back(page, '/keyChats')

  await type(page, '/search', '门垫')
  await tap(page, '/search', '1条相关聊天记录')
  await tap(page, '/keyChats', '钥匙在门垫下')
  const history = screen(page, '/chatHistory')
  const found = history.getByRole('listitem').filter({ hasText: '钥匙在门垫下' })
  // The rows above it are drawn last. No trial tap here: one that meets the sliding screen scrolls its target.
  await history.getByText('第70句').waitFor()
  const gapToBar = async () => {
    const [bar, row] = [(await history.locator('header').boundingBox())!, (await found.boundingBox())!]
    return Math.abs(row.y - bar.y - bar.height)
  }
  await expect.poll(gapToBar).toBeLessThan(2)
  await scrollTo(history.getByText('第149句'), 1500)
  await scrollTo(history.getByText('第0句'), -1500)
})

/** The settings lead to the search only once a group has ended for the user. Its last texts are numbered stops. */
async function searchInEndedGroup(stops = 0): Promise<Page> {
  const { page, id } = await app.newUser()
  const [chatGroupId, leader] = [await app.controls.group(id, '周末爬山'), await app.controls.person('张三')]
  for (let number = 0; number < stops; number++)
    await app.controls.write(leader.id, chatGroupId, `第${number}站`, SessionType.Group)
  await app.controls.as(leader.id, '/chat_group/dissolution', { chatGroupId })
  await app.controls.delivered(id)
  await openConversation(page, '周末爬山')
  await button(page, '聊天设置').tap()
  await button(page, '查找聊天记录').tap()
  return page
}

test('a group is searched by word, page after page, and by member', async () => {
  const page = await searchInEndedGroup(25)
  await type(page, '/searchChat', '没人说过')
  await page.getByText('无结果').waitFor()
  await type(page, '/searchChat', '站')
  await scrollTo(page.getByText('End'), 600)
  await tap(page, '/searchChat', '第0站')
  await screen(page, '/chatHistory').getByText('第1站').waitFor()
  await back(page, '/chatHistory')
  await type(page, '/searchChat', '')

  await button(page, '群成员').tap()
  await tap(page, '/selectChatGroupMembers', '张三丰')
  await screen(page, '/searchChatByUser').getByText('拍得好').waitFor()
  expect(await screen(page, '/searchChatByUser').getByText('站').count()).toBe(0)
})

test('its voices play in their list, and its videos and pictures lead to their place in the history', async () => {
  const page = await searchInEndedGroup()
  await tap(page, '/searchChat', '语音')
  await tap(page, '/searchAudioChat', '语音，59秒')
  const playing = screen(page, '/searchAudioChat').getByRole('button', { pressed: true })
  await playing.waitFor()
  await tap(page, '/searchAudioChat', '定位到聊天记录')
  await back(page, '/chatHistory')
  await expect.poll(() => playing.count()).toBe(0)
  await back(page, '/searchAudioChat')

  for (const [kind, grid, viewer] of [
    ['视频', '/searchVideoChat', '/videoDetail'],
    ['图片', '/searchImageChat', '/imageDetail'],
  ] as const) {
    await tap(page, '/searchChat', kind)
    await tap(page, grid, kind)
    await tap(page, viewer, '定位到聊天记录')
    await back(page, '/chatHistory')
    await back(page, grid)
  }
})
