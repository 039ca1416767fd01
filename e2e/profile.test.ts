import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { ObjectType } from '../src/model/enum/enums'
import {
  button,
  chooseFiles,
  closed,
  drag,
  pressBack,
  says,
  screen,
  soundsPlayed,
  touch,
  useApp,
  type UserPhone,
} from './app'

const app = useApp()

/** Of the screen in front. */
const front = (page: Page) => page.locator('[data-route]:not([inert])')
const tap = (page: Page, name: string | RegExp) =>
  front(page).getByRole('button', { name, exact: true }).first().tap()
const shows = (page: Page, text: string | RegExp) =>
  front(page).getByText(text).filter({ visible: true }).first().waitFor()
const countOf = (rows: Locator) => expect.poll(() => rows.count())
const requests = async (path: string) => (await app.controls.log('request', path)).length

async function confirmCrop(page: Page) {
  await page.getByAltText('要剪裁的图片').waitFor()
  await tap(page, '确定')
}

/** Reaches somebody's profile through their card in the collections. */
async function openProfile({ page, id }: UserPhone, name: string) {
  const { id: objectId } = await app.controls.person(name)
  await app.controls.as(id, '/collection/add_collection', { objectType: ObjectType.User, objectId })
  await button(page, '我').tap()
  await tap(page, '收藏夹')
  await tap(page, new RegExp(`${name}.*用户名片`))
  await screen(page, '/user_profile').getByRole('heading', { name }).waitFor()
}

test('every field and the avatar are changed, seen at once and still there after a restart', async () => {
  const { page, context } = await app.newUser()
  await button(page, '我').tap()
  await tap(page, '编辑资料')
  const edit = async (label: string, change: () => Promise<void>, value: string) => {
    await tap(page, new RegExp(`^${label}`))
    await change()
    await tap(page, '完成')
    await button(page, `${label} ${value}`).waitFor()
  }
  const type = (text: string) => () => front(page).getByRole('textbox').fill(text)
  const turn = async (wheel: string, name: string) => {
    const option = page.getByRole('listbox', { name: wheel }).getByRole('option', { name, exact: true })
    await option.tap()
    await option.and(page.locator('[aria-selected=true]')).waitFor()
  }
  await edit('用户名', type('😀'.repeat(16)), '😀'.repeat(15))
  await edit('简介', type('在路上'), '在路上')
  await edit('zelmar号', type('on_the_road'), 'on_the_road')
  await edit('性别', () => page.getByRole('radio', { name: '女' }).tap(), '女')
  const birthday = async () => {
    for (const [wheel, name] of Object.entries({ 年: '1965', 月: '3', 日: '7' })) await turn(wheel, name)
  }
  await edit('生日', birthday, '1965.3.7')
  await edit('位置', () => turn('省份', '浙江省').then(() => turn('地区', '宁波市')), '浙江省 宁波市')

  const avatar = () => button(page, '更换头像').locator('img').getAttribute('src')
  const before = await avatar()
  await chooseFiles(button(front(page), '更换头像').first(), 'sandbox/assets/tea.jpg')
  await confirmCrop(page)
  await expect.poll(avatar).not.toBe(before)
  await tap(page, '返回')
  await shows(page, '😀'.repeat(15))

  await page.close()
  await app.controls.reply({ path: '/friend/get_user_profile', code: 5000 })
  const again = await app.openPage(context)
  await button(again, '我').tap()
  await tap(again, '我的主页')
  for (const text of ['在路上', 'zelmar号:on_the_road', '1965.3.7', '浙江省 宁波市']) await shows(again, text)
  await tap(again, '状态')
  await screen(again, '/editStatus').waitFor()
})

test('a friend is remarked, collected, deleted and added again, and the way to the conversation leaves only home below', async () => {
  const { page, context } = await app.newUser()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await button(page, '好友').tap()
  await tap(page, '李小雨')
  await screen(page, '/user_profile').getByRole('heading', { name: '李小雨' }).waitFor()
  const number = await front(page).getByText('zelmar号:').textContent()
  await tap(page, /^zelmar号/)
  await says(page, '已复制到粘贴板')
  expect(`zelmar号:${await page.evaluate(() => navigator.clipboard.readText())}`).toBe(number)
  await tap(page, /李小雨的分身/)
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)

  const choose = async (name: string) => {
    await tap(page, '更多')
    await page.getByRole('menuitem', { name, exact: true }).tap()
    await page.getByRole('menu').waitFor({ state: 'detached' })
  }
  await choose('备注好友')
  await screen(page, '/editFriendRemark').getByRole('textbox').fill('小雨点')
  expect((await soundsPlayed(page))[0]!.state).not.toBe('playing')
  await tap(page, '完成')
  await screen(page, '/user_profile').getByRole('heading', { name: '小雨点' }).waitFor()
  await shows(page, '小雨点发布了')
  for (const [action, answer] of [
    ['收藏名片', '已收藏'],
    ['取消收藏名片', '已取消收藏'],
    ['删除好友', '已删除好友'],
  ] as const) {
    await choose(action)
    await says(page, answer)
  }
  await tap(page, '加好友')
  await says(page, '是好友了')
  await tap(page, '发消息')
  await screen(page, '/chat').waitFor()
  await closed(page, '/user_profile')
})

test('a stranger’s posts come page by page and anew after a pull, and she wants to be asked', async () => {
  const phone = await app.newUser()
  const { page } = phone
  await openProfile(phone, '孙悦')
  const posts = front(page).getByRole('listitem')
  await countOf(posts).toBe(10)
  await posts.last().scrollIntoViewIfNeeded()
  await countOf(posts).toBe(13)
  await shows(page, 'End')

  const card = front(page).getByText('AI分身语音开场白')
  await button(page, '加好友').evaluate(element => element.scrollIntoView({ block: 'end' }))
  const loads = await requests('/friend/get_user_profile')
  await drag(card, 0, 40)
  const finger = await touch(card)
  await finger.moveBy(0, 150)
  expect(await requests('/friend/get_user_profile')).toBe(loads)
  await finger.lift()
  await countOf(posts).toBe(10)

  await tap(page, /发布了/)
  await screen(page, '/mediaDetail').waitFor()
  await pressBack(page, '/mediaDetail')
  await tap(page, '加好友')
  await screen(page, '/addFriendRequest').waitFor()
})

test('the cover is replaced from the album and from the camera, and saved', async () => {
  const { page } = await app.newUser()
  await button(page, '我').tap()
  await tap(page, '我的主页')
  await button(page, '查看封面').tap({ position: { x: 320, y: 70 } })
  const cover = () => button(page, '收起封面').locator('img').last().getAttribute('src')
  const replace = async (choose: () => Promise<void>) => {
    const before = await cover()
    await choose()
    await confirmCrop(page)
    await expect.poll(cover).not.toBe(before)
  }
  await replace(async () => {
    await tap(page, '选择图片更换封面')
    await chooseFiles(button(front(page), '从手机添加照片').first(), 'sandbox/assets/city.jpg')
  })
  await replace(async () => {
    await tap(page, '拍照更换封面')
    await tap(page, '拍照')
  })
  await expect.poll(() => requests('/user/update_user_cover')).toBe(2)
  const [saved] = await Promise.all([page.waitForEvent('download'), tap(page, '保存封面')])
  // The width of a PNG stands at its byte 16.
  expect(readFileSync(await saved.path()).readUInt32BE(16)).toBe(500)
  await tap(page, '返回')
  await closed(page, '/editUserCover')
})

test('collections are filtered, played, opened and removed', async () => {
  const { page } = await app.newUser()
  await button(page, '我').tap()
  await tap(page, '收藏夹')
  const rows = front(page).getByRole('listitem')
  await countOf(rows).toBe(7)
  await tap(page, '静坐，喝茶。')
  await screen(page, '/text').getByText('静坐，喝茶。').waitFor()
  await pressBack(page, '/text')

  await tap(page, '语音')
  await countOf(rows).toBe(1)
  await tap(page, '语音，4秒')
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)
  await tap(page, '更多')
  await page.getByRole('menuitem', { name: '取消收藏' }).tap()
  await shows(page, '— 无收藏 —')
  await tap(page, '全部')
  await countOf(rows).toBe(6)
})
