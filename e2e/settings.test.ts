import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import {
  anyButton,
  button,
  closed,
  drag,
  homeBar,
  leave,
  openConversation,
  says,
  screen,
  signIn,
  soundsPlayed,
  useApp,
} from './app'

const app = useApp()
// These journeys cross many screens, which takes its time on a busy machine.
vi.setConfig({ testTimeout: 150_000 })

/** By its title; a row's name holds its value, too. */
const row = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}`) }).last()
const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true })

async function openSettings(page: Page) {
  await button(page, '我').tap()
  await row(page, '设置').tap()
}

/** Turns the row's wheel to a choice next to the middle one. */
async function choose(page: Page, title: string, name: string) {
  await row(page, title).tap()
  await page.getByRole('option', { name, exact: true }).tap()
  await page.getByRole('option', { name, exact: true, selected: true }).waitFor()
  await button(page, '修改').tap()
  await page.getByRole('listbox').waitFor({ state: 'detached' })
  await expect.poll(() => row(page, title).textContent()).toBe(title + name)
}

test('what the server keeps comes back after a sign-out, and offline a switch springs back', async () => {
  const { page, context, account } = await app.newUser()
  const changeAll = async (route: string) => {
    await screen(page, route).waitFor()
    for (const one of await page.getByRole('switch').all()) await one.tap()
  }
  const switchesOff = () => page.getByRole('switch', { checked: false }).count()
  await openSettings(page)
  await row(page, '消息设置').tap()
  await changeAll('/message_setting')
  await leave(page, '/message_setting')
  await row(page, '动态设置').tap()
  await changeAll('/media_setting')
  await choose(page, '你的每条动态评论上限', '5000条评论')
  await choose(page, '你的每条动态点赞上限', '5000个赞')
  await choose(page, '你的每条动态评论点赞上限', '5000个赞')
  await leave(page, '/media_setting')
  await button(page, '退出登录').tap()
  await button(page, '确定').tap()
  await closed(page, '/setting')

  const lastStep = '/chat_group/get_remarks'
  const before = (await app.controls.log('request', lastStep)).length
  await signIn(page, account)
  await expect.poll(async () => (await app.controls.log('request', lastStep)).length).toBeGreaterThan(before)
  await openSettings(page)
  await row(page, '动态设置').tap()
  await expect.poll(switchesOff).toBe(3)
  await expect.poll(() => page.getByText(/^5000/).count()).toBe(3)
  await leave(page, '/media_setting')
  await row(page, '消息设置').tap()
  await expect.poll(switchesOff).toBe(2)

  await context.setOffline(true)
  await toggle(page, '应用内显示通知横幅').tap()
  await says(page, '似乎与网络断开了')
  await expect.poll(switchesOff).toBe(2)
})

test('the wheels of the playback are turned, a voice is heard, and the player opens muted', async () => {
  const { page } = await app.newUser()
  await openSettings(page)
  await row(page, '播放设置').tap()
  await choose(page, '单张图片播放时长', '4秒')
  await choose(page, '朗读倍速', '1.25倍')
  await choose(page, '朗读语调', '0.9')
  await page.getByRole('radio', { name: '声音1' }).tap()
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)

  await toggle(page, '默认开启静音播放').tap()
  await leave(page, '/playerSetting')
  await leave(page, '/setting')
  await homeBar(page).getByRole('button', { name: '消息' }).tap()
  await openConversation(page, '张三')
  await row(page, '播放对话').tap()
  await button(page, '打开声音').waitFor()
})

test('a friend is blocked, looked at and swiped off the list', async () => {
  const { page, id } = await app.newUser()
  const blocked = async () =>
    (await app.controls.as<{ users: object[] }>(id, '/blacklist/get_blacklist')).users
  await openSettings(page)
  await row(page, '黑名单').tap()
  await row(page, '添加黑名单').tap()
  await page.getByRole('checkbox', { name: '张三', exact: true }).tap()
  await screen(page, '/friendsSelector').getByRole('button', { name: /^添加/ }).tap()
  const zhang = screen(page, '/blacklist').getByRole('group', { name: '张三' })
  await zhang.tap()
  expect(await blocked()).toMatchObject([{ name: '张三' }])
  await leave(page, '/user_profile')
  await drag(zhang, -120, 0)
  await zhang.getByRole('button', { name: '删除' }).tap()
  await page.getByText('你拉黑的用户').waitFor()
  expect(await blocked()).toEqual([])
})

test('one voice is cleaned, then everything; the messages stay and are fetched again', async () => {
  const { page, id } = await app.newUser()
  const friend = await app.controls.newUser('阿福')
  for (const voice of ['short', 'short'] as const) await app.controls.send(friend.id, id, { voice })
  await app.controls.delivered(id)
  const fetches = async () =>
    (await app.controls.log('get')).filter(({ path }) => path?.includes(friend.id) && path.includes('audio'))
      .length
  const hearBoth = async () => {
    await openConversation(page, '阿福')
    for (const index of [0, 1]) {
      const heard = (await soundsPlayed(page)).length
      await screen(page, '/chat')
        .getByRole('button', { name: /^语音，/ })
        .nth(index)
        .tap()
      await expect.poll(async () => (await soundsPlayed(page)).slice(heard)[0]?.state).toBe('ended')
    }
    await leave(page, '/chat')
  }
  const clean = async () => {
    await button(page, '清理').last().tap()
    await button(page, '确定').tap()
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  }
  await hearBoth()
  const before = await fetches()

  await openSettings(page)
  await row(page, '清理缓存').tap()
  await button(page, '查看阿福的缓存').tap()
  const voices = page.getByRole('tabpanel').getByRole('checkbox')
  await expect.poll(() => voices.count()).toBe(2)
  await voices.first().tap()
  await clean()
  await expect.poll(() => voices.count()).toBe(1)
  await leave(page, '/cleanChatCache')
  await page.getByRole('checkbox', { name: '全选' }).tap()
  await clean()
  await anyButton(page, '查看阿福的缓存').waitFor({ state: 'detached' })
  await leave(page, '/cleanCache')
  await leave(page, '/setting')

  await homeBar(page).getByRole('button', { name: '消息' }).tap()
  await hearBoth()
  expect(await fetches()).toBeGreaterThanOrEqual(before + 2)
})

test('the account asks for approval of friends, and is deleted by the right code only', async () => {
  const { page, id } = await app.newUser()
  await openSettings(page)
  await row(page, '账号安全').tap()
  await toggle(page, '加好友需要验证').tap()
  await expect
    .poll(() => app.controls.as(id, '/friend/get_add_friend_need_verify'))
    .toEqual({ needVerify: true })
  await row(page, '注销账号').tap()
  await button(page, '下一步').tap()
  await button(page, '获取验证码').tap()
  const confirmWith = async (code: string) => {
    await page.getByLabel('验证码', { exact: true }).fill(code)
    await row(page, '注销账号').tap()
    await button(page, '确定').tap()
  }
  await confirmWith('000000')
  await says(page, '验证码错误')
  await button(page, '取消').tap()
  await confirmWith('123456')
  await button(page, '登录').waitFor()
  await expect.poll(() => page.locator('[data-route]').count()).toBe(1)
})

test('somebody else’s post is reported from its menu', async () => {
  const { page } = await app.newUser()
  await homeBar(page).getByRole('button', { name: '动态' }).tap()
  await page
    .getByRole('article', { name: '李小雨的动态' })
    .getByRole('button', { name: '评论和点赞' })
    .first()
    .tap()
  await button(page, '更多').tap()
  await page.getByRole('menuitem', { name: '投诉' }).tap()
  await page.getByRole('radio', { name: '赌博' }).tap()
  await button(page, '提交').tap()
  await says(page, '已提交')
  await closed(page, '/complaintUser')
  const sent = await app.controls.log('request', '/complaint/add_complaint')
  expect(sent).toMatchObject([{ body: { objectType: 1, complaintType: 5 } }])
})
