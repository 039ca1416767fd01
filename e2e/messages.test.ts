import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { ObjectType } from '../src/model/enum/enums'
import { button, closed, hold, openConversation, pressBack, says, screen, soundStates, useApp } from './app'

const app = useApp()

const rowWith = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
const link = (row: Locator, name: string) => row.getByRole('link', { name, exact: true })
const detail = (page: Page) => page.getByRole('dialog', { name: '消息详情' })

/** Taps something, sees which screen that opens and what it says, and goes back. */
async function visit(target: Locator, route: string, text = '') {
  const page = target.page()
  await target.tap()
  await screen(page, route).filter({ hasText: text }).waitFor()
  await pressBack(page, route)
}

async function choose(row: Locator, action: string) {
  const page = row.page()
  await hold(row, detail(page))
  await page.getByRole('menuitem', { name: action }).tap()
  await detail(page).waitFor({ state: 'detached' })
}

test('voices are heard one at a time and stay heard; a picture and a video open', async () => {
  const { page, id } = await app.newUser()
  const lin = await app.controls.person('林夏')
  const assets = [{ picture: 'lake' }, { clip: 'landscape' }, { voice: 'song' }, { voice: 'short' }] as const
  for (const asset of assets) await app.controls.send(lin.id, id, asset)
  await app.controls.delivered(id)
  await openConversation(page, '林夏')
  const dots = page.getByRole('img', { name: '未播放' })
  await expect.poll(() => dots.count()).toBe(2)

  await page.getByRole('button', { name: /语音，1\d秒/ }).tap()
  await expect.poll(() => soundStates(page)).toEqual(['playing'])
  await expect.poll(() => dots.count()).toBe(1)
  await button(page, '语音，1秒').tap()
  await expect.poll(() => soundStates(page)).toEqual(['stopped', 'ended'])

  await visit(button(page, '图片'), '/imageDetail')
  await visit(button(page, '视频'), '/videoDetail')
  await button(page, '返回').tap()
  await closed(page, '/chat')
  await openConversation(page, '林夏')
  await button(page, '语音，1秒').waitFor()
  expect(await dots.count()).toBe(0)
})

test('what a friend does with a post arrives as cards and notices that lead to it', async () => {
  const { page, id } = await app.newUser()
  const { controls } = app
  const lin = await controls.person('林夏')
  await controls.publish(id)
  const { medias } = await controls.as<{ medias: { id: string }[] }>(id, '/media/get_user_medias', {
    mediaUserId: id,
  })
  const mediaId = medias[0]!.id
  const comment = (user: string, text: string) =>
    controls.as<{ chat: { id: string } }>(user, '/chat/add_media_text_chat', { mediaId, text })
  const words = '这是上个周末在西湖边上拍的，那天人很少'
  const { chat } = await comment(id, words)
  await comment(lin.id, '真好看')
  await controls.as(lin.id, '/chat/set_media_like', { mediaId, isLike: 1 })
  await controls.as(lin.id, '/like/add_like', { objectId: chat.id, objectType: ObjectType.MediaChat })
  await controls.delivered(id)
  await openConversation(page, '林夏')

  expect(await rowWith(page, '动态文字评论').getByRole('paragraph').textContent()).toBe('真好看')
  await visit(rowWith(page, '动态点赞').getByRole('button', { name: '查看动态' }), '/mediaDetail')
  const notice = rowWith(page, '林夏点赞了你在你发布的动态下的文字评论')
  await visit(link(notice, '动态'), '/mediaDetail')
  await visit(notice.getByRole('button', { name: '这是上个周末在西湖边上拍...' }), '/text', words)
})

test("a group's announcement and notices name people, whose profiles open", async () => {
  const { page, id } = await app.newUser()
  const { controls } = app
  const [lin, zhou] = await Promise.all([controls.person('林夏'), controls.person('周一鸣')])
  const { chatGroup } = await controls.as<{ chatGroup: { id: string } }>(id, '/chat_group/add', {
    memberIds: [lin.id, zhou.id],
  })
  const change = (user: string, path: string, body: object) =>
    controls.as(user, `/chat_group/${path}`, { chatGroupId: chatGroup.id, ...body })
  await change(id, 'set_name', { name: '夜读社' })
  await change(id, 'add_managers', { managerIds: [lin.id] })
  await change(lin.id, 'set_announcement', { announcement: '周五读第三章' })
  await controls.delivered(id)
  await openConversation(page, '夜读社')

  await rowWith(page, '你修改群名为“夜读社”').waitFor()
  await visit(link(rowWith(page, '加入群聊'), '周一鸣'), '/user_profile', '周一鸣')
  await visit(link(rowWith(page, '你添加林夏为管理员'), '林夏'), '/user_profile', '林夏')
  await hold(rowWith(page, '发布公告'), detail(page))
  await detail(page).getByRole('heading', { name: '群系统消息' }).waitFor()
  expect(await detail(page).textContent()).toContain('林夏发布了群公告：周五读第三章')
  await button(page, '关闭').tap()
  await detail(page).waitFor({ state: 'detached' })
})

test('a held message is read aloud, copied, collected and played', async () => {
  const { page, context, id } = await app.newUser()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const text = '明天上午十点在图书馆门口见，别忘了把上次借的那几本书都带上，我们看完以后一起去吃饭[哈哈]'
  const objectId = await app.controls.write((await app.controls.person('林夏')).id, id, text)
  await app.controls.delivered(id)
  await openConversation(page, '林夏')
  const row = rowWith(page, '图书馆')

  await hold(row, detail(page))
  await button(page, '文字转语音').tap()
  await expect.poll(() => soundStates(page)).toEqual(['playing'])
  await page.getByRole('menuitem', { name: '复制' }).tap()
  await says(page, '已复制到粘贴板')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(text)
  await expect.poll(() => soundStates(page)).toEqual(['stopped'])

  const collected = async () =>
    JSON.stringify(await app.controls.as(id, '/collection/get_simple_collections'))
  await choose(row, '收藏')
  await says(page, '已收藏')
  expect(await collected()).toContain(objectId)
  await choose(row, '取消')
  await says(page, '已取消收藏')
  expect(await collected()).not.toContain(objectId)

  // The player takes the place of the card: leaving it leads back to the conversation.
  await hold(row, detail(page))
  await visit(button(page, '播放'), '/chatPlayer')
  await detail(page).waitFor({ state: 'detached' })
  await row.tap({ trial: true })
})
