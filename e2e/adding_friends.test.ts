import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import type { User } from '../src/model/user'
import { button, closed, conversationRow, screen, useApp } from './app'
import { filmCode } from './camera'

const folder = mkdtempSync(join(tmpdir(), 'camera-'))
const film = join(folder, 'code.y4m')
filmCode(film, '随便一句话')
const app = useApp({}, [`--use-file-for-fake-video-capture=${film}`])
afterAll(() => rmSync(folder, { recursive: true }))

const add = (page: Page, route: string, name: string) =>
  screen(page, route).getByRole('group', { name }).getByRole('button', { name: '加好友' }).tap()

async function findAmongFriends(page: Page, name: string) {
  await button(page, '好友').tap()
  await screen(page, '/home').getByRole('searchbox').fill(name)
  await page.getByRole('region', { name: '搜索结果' }).getByText(name).waitFor()
}

test('one user is added at once, one is asked and accepts, one is found by number', async () => {
  const { page, id } = await app.newUser({ name: '田甜' })
  await button(page, '好友').tap()
  await button(page, '添加好友').tap()
  await add(page, '/addFriend', '钱多多')
  await page.getByText('你添加钱多多为好友了').waitFor()

  await add(page, '/addFriend', '孙悦')
  await app.controls.reply({ path: '/friend/add_friend_request', delayMs: 300 })
  await button(page, '发送').tap({ trial: true })
  await button(page, '发送').dblclick()
  await page.getByText('已发送好友申请').waitFor()
  const requests = await app.controls.log('request', '/friend/add_friend_request')
  expect(requests.map(({ body }) => body?.description)).toEqual(['我是田甜'])

  const friendId = (await app.controls.person('杨帆')).id
  const { user } = await app.controls.as<{ user: User }>(id, '/friend/get_user_profile', { friendId })
  await button(page, 'zelmar号').tap()
  const field = page.getByRole('searchbox', { name: 'zelmar号' })
  await field.fill('没有这个号')
  expect(await page.getByText('用户不存在').count()).toBe(0)
  await field.press('Enter')
  await page.getByText('用户不存在').waitFor()
  await field.fill(user.uid)
  await field.press('Enter')
  await screen(page, '/searchUser').getByText('杨帆').waitFor()
  await button(page, '取消').tap()
  await screen(page, '/addFriend').getByRole('button', { name: '返回' }).tap()

  for (const name of ['钱多多', '孙悦']) await findAmongFriends(page, name)
})

test('the recommended users are added one by one, or all with one tap', async () => {
  const { page } = await app.newUser()
  const addAll = '/friend/add_friend_f_recommend_users'
  await page.getByRole('button', { name: '推荐用户' }).tap()
  await add(page, '/recommendUsers', '吴桐')
  await page.getByText('你添加吴桐为好友了').waitFor()
  await app.controls.reply({ path: addAll, delayMs: 1000 })
  await button(page, '一键添加').dblclick()
  await page.getByText(/已添加\d+位好友/).waitFor()
  expect(await app.controls.log('request', addAll)).toHaveLength(1)
  await button(page, '返回').tap()
  await findAmongFriends(page, '郑浩然')
})

/** Shows the camera a code of the sandbox's page, and waits until the scanner has given way. */
async function scan(page: Page, codeId: string, route: string) {
  filmCode(film, `${app.url}/scan?code=${codeId}`)
  await button(page, '扫一扫').tap()
  await screen(page, route).waitFor()
  await closed(page, '/QRCodeScan')
  return screen(page, route)
}

test('the codes of a post and of a voice open their pages in the scanner’s place', async () => {
  const { page } = await app.newUser()
  await (await scan(page, 'post', '/mediaDetail')).getByText('周末去划船吗？').first().waitFor()
  await page.goBack()
  await (await scan(page, 'voice', '/ai_speaker_detail')).getByText('小溪').first().waitFor()
  await page.goBack()
  await expect.poll(() => page.locator('[data-route]').count()).toBe(1)
})

test('a group’s code shows its card, and only a tap there joins it', async () => {
  const { page, id } = await app.newUser()
  const card = await scan(page, 'group', '/chatGroupDetailDialog')
  await expect(app.controls.group(id, '骑行队')).rejects.toThrow('No such group')
  await card.getByRole('button', { name: '加入' }).tap()
  await conversationRow(page, '骑行队')
})

test('an expired code is said, and the camera rests while the scanner is covered', async () => {
  const { page } = await app.newUser()
  filmCode(film, `${app.url}/scan?code=expired`)
  await button(page, '扫一扫').tap()
  await page.getByText('二维码已失效').waitFor()
  const stream = await screen(page, '/QRCodeScan')
    .locator('video')
    .evaluateHandle((video: HTMLVideoElement) => video.srcObject as MediaStream)
  await button(page, '添加好友').tap()
  await expect.poll(() => stream.evaluate(({ active }) => active)).toBe(false)

  filmCode(film, `${app.url}/scan?code=user`)
  await button(page, '返回').tap()
  await screen(page, '/user_profile').getByText('孙悦').first().waitFor()
})
