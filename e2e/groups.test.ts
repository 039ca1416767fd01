import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { anyButton, button, closed, homeBar, leave, openConversation, says, screen, useApp } from './app'

const app = useApp()

const settings = (page: Page) => screen(page, '/chatSetting')
/** A button of that screen whose name holds the text. */
const entry = (page: Page, route: string, name: string) => screen(page, route).getByRole('button', { name })

async function openSettings(page: Page, title: string) {
  await openConversation(page, title)
  await button(page, '聊天设置').tap()
}

/** Ticks people in a picker, and waits until it has done with them what it is for. */
async function pick(page: Page, route: string, names: string[]) {
  for (const name of names) await screen(page, route).getByText(name, { exact: true }).tap()
  await entry(page, route, '确定').tap()
  await closed(page, route)
}

async function onServer(userId: string, name: string) {
  const chatGroupId = await app.controls.group(userId, name)
  type Detail = { chatGroup: Record<string, unknown> & { members: { name: string }[] } }
  return (await app.controls.as<Detail>(userId, '/chat_group/get_detail', { chatGroupId })).chatGroup
}

test('a group is created and given its texts and switches, which outlast a restart', async () => {
  const { page, id } = await app.newUser()
  await button(page, '好友').tap()
  await button(page, '创建群聊').tap()
  for (const name of ['陈晨', 'Alice']) await page.getByRole('checkbox', { name }).tap()
  await screen(page, '/addChatGroup').getByRole('searchbox').fill('赵')
  await page.getByRole('checkbox', { name: '赵敏' }).tap()
  await button(page, '确定').tap()
  await button(page, '聊天设置').tap()

  const texts = { 群聊名称: '夜跑团', 群备注: '跑友', 群公告: '周三晚八点', 我在本群昵称: '领跑' }
  for (const [title, text] of Object.entries(texts)) {
    await entry(page, '/chatSetting', title).tap()
    await page.getByRole('textbox', { name: title }).fill(text)
    await button(page, '完成').tap()
    await anyButton(page, '完成').waitFor({ state: 'detached' })
    await entry(page, '/chatSetting', title).getByText(text).waitFor()
  }
  await button(page, '领跑').waitFor()
  const switches = ['消息免打扰', '置顶聊天记录', '显示群成员昵称']
  for (const name of switches) await page.getByRole('switch', { name }).tap()
  await anyButton(page, '领跑').waitFor({ state: 'detached' })
  expect(await onServer(id, '夜跑团')).toMatchObject({ announcement: '周三晚八点' })

  const announced = screen(page, '/chat').getByText('周三晚八点')
  await announced.waitFor({ state: 'attached' })
  await button(page, '清空聊天记录').tap()
  await button(page, '清空').tap()
  await announced.waitFor({ state: 'detached' })
  await leave(page, '/chatSetting', '/chat')
  await button(page, '创建群聊').tap({ trial: true })

  await page.reload()
  await homeBar(page).waitFor()
  await openSettings(page, '跑友')
  const areOn = () => Promise.all(switches.map(name => page.getByRole('switch', { name }).isChecked()))
  await expect.poll(areOn).toEqual([true, true, false])
})

test('the leader changes members and managers, and hands the group over', async () => {
  const { page, id } = await app.newUser()
  await openSettings(page, '读书会')
  await button(page, '添加成员').tap()
  await pick(page, '/addChatGroupMembers', ['Alice'])
  await entry(page, '/chatSetting', 'Alice').waitFor()
  await button(page, '移除成员').tap()
  await pick(page, '/removeChatGroupMembers', ['林夏'])
  await entry(page, '/chatSetting', '林夏').waitFor({ state: 'detached' })

  await button(page, '群管理').tap()
  await button(page, '添加管理员').tap()
  await pick(page, '/addChatGroupManagers', ['陈晨', 'Alice'])
  await page.getByText('管理员(2)').waitFor()
  await button(page, '移除管理员').tap()
  await pick(page, '/removeChatGroupManagers', ['Alice'])
  await page.getByRole('switch', { name: '进群确认' }).tap()
  await expect.poll(() => onServer(id, '读书会')).toMatchObject({ needConfirmInvitation: 0 })
  await page.getByText('管理员(1)').waitFor()

  await button(page, '管理权转让').tap()
  await pick(page, '/setChatGroupLeader', ['陈晨', '李小雨'])
  await closed(page, '/chatGroupManage')
  await anyButton(page, '群管理').waitFor({ state: 'detached' })
  const [leader, manager] = [await app.controls.person('李小雨'), await app.controls.person('陈晨')]
  expect(await onServer(id, '读书会')).toMatchObject({ leaderId: leader.id, managerIds: [manager.id] })
})

test('a group ends for the user by dissolving it, by leaving it, and by being removed', async () => {
  const { page, id } = await app.newUser()
  const seeEnd = async (notice: string) => {
    await settings(page).getByText(notice).waitFor()
    await expect.poll(() => anyButton(page, '退出群聊').count()).toBe(0)
    await leave(page, '/chatSetting', '/chat')
  }
  await openSettings(page, '读书会')
  await button(page, '群管理').tap()
  await button(page, '解散群聊').tap()
  await button(page, '解散').tap()
  await closed(page, '/chatSetting')
  await button(page, '聊天设置').tap()
  await seeEnd('本群已解散')

  await openSettings(page, '饭搭子')
  await button(page, '退出群聊').tap()
  await app.controls.reply({ path: '/chat_group/exit', code: 6000, msg: '稍后再试' })
  await button(page, '退出').tap()
  await says(page, '稍后再试')
  await button(page, '退出').tap()
  await closed(page, '/chatSetting')
  await button(page, '聊天设置').tap()
  await seeEnd('你已退出本群')

  await openSettings(page, '周末爬山')
  await button(page, '退出群聊').waitFor()
  const { id: chatGroupId, leaderId } = await onServer(id, '周末爬山')
  await app.controls.as(leaderId as string, '/chat_group/remove_members', { chatGroupId, memberIds: [id] })
  await seeEnd('你已退出本群')

  // A former leader still is one by name.
  await openConversation(page, '读书会')
  await button(page, '播放对话：读书会').tap()
  const player = screen(page, '/chatPlayer')
  await button(player, '暂停').waitFor()
  expect(await player.getByLabel('回复').count()).toBe(0)
  await player.locator('header button').nth(1).tap()
  const members = screen(page, '/chatGroupMembers')
  await members.getByText('群成员(').waitFor()
  await button(members, '李小雨').waitFor()
  expect(await members.getByRole('button', { name: /成员$/ }).count()).toBe(0)
})

test('an invitation, a wish to join and a friend request are accepted from the notifications', async () => {
  const { page, id } = await app.newUser()
  const dialog = page.getByRole('dialog')
  await openConversation(page, '通知')
  const requests = [
    ['李小雨', '同意进群'],
    ['孙悦', '同意进群'],
    ['韩梅', '通过'],
  ] as const
  const row = (name: string) => entry(page, '/notificationList', name).filter({ has: page.locator('time') })
  for (const [name, accept] of requests) {
    await row(name).tap()
    await button(page, accept).tap()
    await dialog.waitFor({ state: 'detached' })
  }
  expect((await onServer(id, '读书会')).members).toHaveLength(12)
  await expect
    .poll(() => screen(page, '/notificationList').getByRole('img', { name: '未读' }).count())
    .toBe(1)

  await row('李小雨').tap()
  await dialog.getByText('邀请7位用户加入群聊：').waitFor()
  await expect.poll(() => anyButton(page, '同意进群').count()).toBe(0)
  await page.goBack()
  await entry(page, '/notificationList', '返回').tap()
  await button(page, '好友').tap()
  await screen(page, '/home').getByRole('searchbox').fill('韩')
  await entry(page, '/home', '韩梅').first().waitFor()
})

test('in a group of their own the user mentions one member, several, and everybody', async () => {
  const { page } = await app.newUser()
  const route = '/at_chat_group_user_selector'
  const field = page.getByRole('dialog').getByRole('textbox')
  await openConversation(page, '读书会')
  await button(page, '输入文字生成AI语音').tap()
  for (const taps of [['林夏'], ['多选', '李小雨', '陈晨', '确定'], ['提醒所有人']]) {
    await field.and(page.locator(':focus')).waitFor()
    await page.keyboard.type('@')
    for (const text of taps) await screen(page, route).getByText(text, { exact: true }).tap()
    await closed(page, route)
  }
  const mentions = async () => (await field.textContent())!.match(/@[^@\s]+/g)
  await expect.poll(mentions).toEqual(['@林夏', '@李小雨', '@陈晨', '@所有人'])
})
