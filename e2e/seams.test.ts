// What no area can show alone.
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import {
  button,
  closed,
  conversationRow,
  homeBar,
  openConversation,
  pressBack,
  screen,
  signIn,
  soundStates,
  touch,
  useApp,
} from './app'

const app = useApp()
// These journeys cross many screens, which takes its time on a busy machine.
vi.setConfig({ testTimeout: 300_000 })

const openTab = (page: Page, name: string) => button(homeBar(page), name).tap()
const playing = async (page: Page) => (await soundStates(page)).filter(state => state === 'playing').length

/** The server ends the session, as when the user has signed in elsewhere. */
async function throwOut(page: Page, id: string) {
  await app.controls.ask('revoke', { user: id })
  await app.controls.drop(id)
  await closed(page, '/home')
}

test('no sound goes on under another screen, on another tab, during a recording or after a sign-out', async () => {
  const { page, id } = await app.newUser()
  await app.controls.send((await app.controls.person('林夏')).id, id, { voice: 'song' })
  // Nothing ends by itself, however slow the machine is.
  await page.evaluate(() => {
    // oxlint-disable-next-line typescript/unbound-method -- called with its element below
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      this.loop = true
      return play.call(this)
    }
  })
  async function expectEnded(start: () => Promise<unknown>, end: () => Promise<unknown>) {
    await start()
    await expect.poll(() => playing(page)).toBe(1)
    await end()
    await expect.poll(() => playing(page)).toBe(0)
  }

  await openConversation(page, '林夏')
  const playSong = () => page.getByRole('button', { name: /语音，1\d秒/ }).tap()
  await expectEnded(playSong, () => button(page, '林夏的头像').last().tap())
  await pressBack(page, '/user_profile')
  await expectEnded(
    () => page.getByRole('button', { name: /^播放对话/ }).tap(),
    () => button(page, '播放列表').tap(),
  )
  await pressBack(page, '/chatPlayerList')
  await pressBack(page, '/chatPlayer')
  await expectEnded(playSong, async () => {
    const finger = await touch(button(page, '按住说话'))
    await page.getByRole('button', { name: '按住说话', pressed: true }).waitFor()
    await finger.moveBy(0, -100)
    await finger.lift()
  })
  await pressBack(page, '/chat')

  await openTab(page, 'AI声音')
  const playSample = () =>
    page.getByRole('group', { name: '小溪', exact: true }).getByRole('button', { name: /^语音/ }).tap()
  await expectEnded(playSample, () => openTab(page, '好友'))
  await openTab(page, 'AI声音')
  await expectEnded(playSample, () => throwOut(page, id))
})

test('a new name and a remark reach the screens that lie below the profile', async () => {
  const friend = await app.controls.newUser('阿青')
  const { page, id } = await app.newUser()
  await app.controls.publish(friend.id)
  await app.controls.write(friend.id, id, '在吗')
  for (const tab of ['动态', '好友', '消息']) await openTab(page, tab)
  await openConversation(page, '阿青')
  const inFeed = (name: string) => screen(page, '/home').locator('article').getByText(name, { exact: true })
  await inFeed('阿青').first().waitFor({ state: 'attached' })

  await app.controls.as(friend.id, '/user/update_user_name', { name: '阿兰' })
  await button(page, '阿青的头像').tap()
  async function expectEverywhere(name: string) {
    await screen(page, '/user_profile').getByRole('heading', { name, exact: true }).waitFor()
    await pressBack(page, '/user_profile')
    await expect.poll(() => button(page, `${name}的头像`).count()).toBe(1)
    await screen(page, '/chat').getByText(name, { exact: true }).waitFor()
    await pressBack(page, '/chat')
    await openTab(page, '动态')
    await inFeed(name).first().waitFor()
    await openTab(page, '好友')
    await screen(page, '/home').getByRole('button', { name }).first().waitFor()
    await openTab(page, '消息')
    await openConversation(page, name)
  }
  await expectEverywhere('阿兰')

  await button(page, '阿兰的头像').tap()
  await button(screen(page, '/user_profile'), '更多').tap()
  await page.getByRole('menuitem', { name: '备注好友' }).tap()
  await screen(page, '/editFriendRemark').getByRole('textbox').fill('阿呆')
  await button(page, '完成').tap()
  await closed(page, '/editFriendRemark')
  await expectEverywhere('阿呆')
})

test('after a sign-out nothing of the first account shows in any tab of the second', async () => {
  const { controls } = app
  const [first, second] = [await controls.newUser('甲方'), await controls.newUser('乙方')]
  const [alice, lin] = [await controls.person('Alice'), await controls.person('林夏')]
  const asFirst = <T>(path: string, body = {}) => controls.as<T>(first.id, path, body)
  type Voices = Record<'officialSpeakers' | 'userSpeakers', { id: string }[]>
  const { userSpeakers } = await asFirst<Voices>('/speaker/get_head_spks')
  await asFirst('/speaker/edit_spk_name', { speakerId: userSpeakers[0]!.id, name: '秘密声音' })
  await asFirst('/speaker/switch_spk', { speakerId: userSpeakers[0]!.id })
  for (const { id } of [alice, lin]) await asFirst('/friend/remark_friend', { friendId: id, remark: 'A秘密' })
  await controls.publish(lin.id)
  const { page } = await app.openSignedIn(first)
  await controls.write(lin.id, first.id, '秘密消息')

  const home = screen(page, '/home')
  /** Each tab with what the first account sees on it, and what the second does in that place. */
  const tabs = [
    ['消息', '秘密消息', '公开消息'],
    ['AI声音', '秘密声音', '我的声音'],
    ['动态', 'A秘密', '林夏'],
    ['好友', 'A秘密', 'Alice'],
    ['我', '甲方', '乙方'],
  ] as const
  const seen = (text: string) => home.getByText(text).filter({ visible: true }).first().waitFor()
  for (const [tab, ofFirst] of tabs) {
    await openTab(page, tab)
    if (tab === '消息') await conversationRow(page, 'A秘密')
    await seen(ofFirst)
  }
  await page.getByRole('button', { name: /^设置/ }).tap()
  await button(page, '退出登录').tap()
  await button(page, '确定').tap()
  await closed(page, '/home')

  // Also what is seen for one frame only, until the second account's own has been loaded.
  const traces = await page.evaluateHandle(() => {
    const found = new Set<string>()
    new MutationObserver(() => {
      for (const trace of document.body.innerHTML.match(/.{0,8}秘密.{0,8}/g) ?? []) found.add(trace)
    }).observe(document.body, { childList: true, characterData: true, attributes: true, subtree: true })
    return found
  })
  await controls.write(lin.id, second.id, '公开消息')
  await signIn(page, second.account)
  for (const [tab, , ofSecond] of tabs) {
    await openTab(page, tab)
    if (tab === '消息') await conversationRow(page, '林夏')
    await seen(ofSecond)
  }
  expect(await traces.evaluate(found => [...found])).toEqual([])
})
