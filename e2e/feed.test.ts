import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { AudioType } from '../src/model/enum/enums'
import { anyButton, button, drag, hold, homeBar, says, screen, soundsPlayed, talk, useApp } from './app'

const app = useApp()

const feed = (page: Page) => screen(page, '/home')
const post = (place: Locator, text: string) => place.getByRole('article').filter({ hasText: text })
const comments = (card: Locator) => card.getByRole('listitem')
const choose = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true }).tap()

async function openFeed(page: Page) {
  await button(homeBar(page), '动态').tap()
  await feed(page).getByRole('article').first().waitFor()
}

/** Cards are built, and pages loaded, as the list comes near them. */
async function scrollTo(page: Page, target: Locator) {
  await page.mouse.move(180, 300)
  await expect
    .poll(async () => (await target.isVisible()) || page.mouse.wheel(0, 700), { timeout: 60_000 })
    .toBeTruthy()
  await target.evaluate(element => element.scrollIntoView({ block: 'center' }))
}

test('the feed is paged to its end, refreshes on return for a new post, and starts on its stored page without a server', async () => {
  const { page, context } = await app.newUser()
  await openFeed(page)
  const own = post(feed(page), '第一次来')
  await drag(button(own, '图片1'), -220, 0)
  await own.getByText('2/2').waitFor()
  await button(own, '图片2').tap()
  await screen(page, '/gallery').waitFor()
  await page.goBack()
  await scrollTo(page, post(feed(page), '新的一年'))
  await feed(page).getByText('End').waitFor()
  // Else every keyboard and every screen that opens would halt the app for longer.
  const read = feed(page).locator('article')
  const laidOut = read.filter({ visible: true })
  await expect.poll(async () => (await laidOut.count()) / (await read.count())).toBeLessThan(0.5)

  await button(page, '好友').tap()
  await app.controls.publish((await app.controls.person('张三丰')).id)
  await page.getByLabel('有新动态').waitFor()
  await openFeed(page)
  const first = feed(page).getByRole('article').first()
  await expect.poll(() => first.getAttribute('aria-label')).toBe('张三丰的动态')
  await expect.poll(() => page.getByLabel('有新动态').count()).toBe(0)

  const connections = async () => (await app.controls.log('connect')).length
  const earlier = await connections()
  await page.reload()
  await homeBar(page).waitFor()
  // One that comes after the failure has the feed loaded again.
  await expect.poll(connections).toBeGreaterThan(earlier)
  await app.controls.reply({ path: '/media/get_friend_medias', httpStatus: 500 })
  await openFeed(page)
  await feed(page).getByText('网络似乎断开啦').waitFor({ state: 'attached' })
  await expect.poll(() => first.getAttribute('aria-label')).toBe('张三丰的动态')
  await context.setOffline(true)
  await button(feed(page), '刷新').press('Enter')
  await feed(page).getByText('似乎与网络断开了').waitFor({ state: 'attached' })
  await post(feed(page), '雨停了').waitFor()
})

test('a picture that two fingers have enlarged moves under one, which then turns to no other', async () => {
  const { page, context } = await app.newUser()
  await openFeed(page)
  await button(post(feed(page), '第一次来'), '图片1').tap()
  const viewer = screen(page, '/gallery')
  await viewer.getByText('1/2').waitFor()
  const session = await context.newCDPSession(page)
  const view = () =>
    page.evaluate(() => {
      const { scale, offsetLeft, offsetTop } = visualViewport!
      return { scale, left: Math.round(offsetLeft), top: Math.round(offsetTop) }
    })
  /** Each finger goes from its first place to its second, in screen pixels. */
  async function move(...fingers: [from: number[], to: number[]][]) {
    for (let step = 0; step <= 10; step++) {
      const { scale } = await view()
      const touchPoints = fingers.map(([from, to], id) => {
        const [x, y] = from.map((start, axis) => (start + ((to[axis]! - start) * step) / 10) / scale)
        return { x: x!, y: y!, id }
      })
      await session.send('Input.dispatchTouchEvent', { type: step ? 'touchMove' : 'touchStart', touchPoints })
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await move(
    [
      [140, 390],
      [80, 390],
    ],
    [
      [220, 390],
      [280, 390],
    ],
  )
  await expect.poll(async () => (await view()).scale).toBeGreaterThan(1.3)
  const { left, top } = await view()
  await move([
    [250, 300],
    [100, 450],
  ])
  await expect.poll(async () => (await view()).left).toBeGreaterThan(left)
  expect((await view()).top).toBeLessThan(top)
  await viewer.getByText('1/2').waitFor()
})

test('one video plays at a time: the one in view, on the screen in front', async () => {
  const { page } = await app.newUser()
  await openFeed(page)
  const [sea, upright] = [post(feed(page), '海边的最后一晚'), post(feed(page), '竖着拍了一段')]
  const playsAlone = async (card: Locator) => {
    const isMoving = (videos: HTMLVideoElement[]) =>
      videos.some(video => !video.paused && video.currentTime > 0)
    await expect.poll(() => card.locator('video').evaluateAll(isMoving)).toBe(true)
    await expect.poll(() => page.locator('video').count()).toBe(1)
  }
  const noVideo = () => expect.poll(() => page.locator('video').count()).toBe(0)
  await scrollTo(page, button(sea, '视频'))
  await playsAlone(sea)
  await button(sea, '打开声音').tap()
  await button(sea, '关闭声音').waitFor()
  await scrollTo(page, button(upright, '视频'))
  await playsAlone(upright)

  await hold(button(upright, '视频'), page.getByRole('menu'))
  await noVideo()
  await choose(page, '收藏')
  await says(page, '已收藏')
  await playsAlone(upright)

  await button(page, '好友').tap()
  await noVideo()
  await openFeed(page)
  await playsAlone(upright)

  await upright.getByText('赵敏').tap()
  await playsAlone(screen(page, '/mediaDetail'))
  await page.goBack()
  await playsAlone(upright)
  await button(upright, '视频').tap()
  await playsAlone(screen(page, '/videoDetail'))
  // Each look at it has a player of its own. Only the hour and the half hour give it another address.
  const { pathname } = new URL((await page.locator('video').getAttribute('src'))!)
  expect([1, 2]).toContain((await app.controls.log('get', pathname)).length)
})

test('a post is liked, collected and commented on by voice; a comment is answered and withdrawn', async () => {
  const user = await app.controls.newUser('田甜')
  const { officialSpeakers } = await app.controls.as<{ officialSpeakers: { id: string }[] }>(
    user.id,
    '/speaker/get_head_spks',
  )
  await app.controls.as(user.id, '/speaker/switch_spk', { speakerId: officialSpeakers[0]!.id })
  const { page } = await app.openSignedIn(user)
  await openFeed(page)
  const card = post(feed(page), '雨停了')
  await button(card, '评论和点赞').tap()
  await button(page, '点赞').tap()
  await button(page, '收藏').tap()
  await anyButton(card, '4人点赞').waitFor()
  await talk(page)
  await expect
    .poll(() => app.controls.lastBody('/chat/add_media_ai_audio_chat'))
    .toMatchObject({ audioType: AudioType.Raw, toUserId: '' })
  const newest = comments(card).first()
  await newest.getByRole('button', { name: /^语音，/ }).tap()
  await expect.poll(() => soundsPlayed(page)).toMatchObject([{ kind: 'audio' }])

  await button(card, '我也要去！').tap()
  await choose(page, '赞')
  // The post's page would cover what is tapped next.
  await card.getByRole('img', { name: '已赞' }).tap()
  await button(card, '我也要去！').tap()
  await choose(page, '回复')
  await button(page, '输入文字生成AI语音').tap()
  const field = page.getByRole('dialog').getByRole('textbox').and(page.locator(':focus'))
  await field.waitFor()
  await page.keyboard.type('@')
  await button(screen(page, '/at_friends_selector'), '林夏').tap()
  await field.waitFor()
  await page.keyboard.insertText('一起去吧')
  await button(page, '文字转AI语音').tap()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^语音，/ })
    .waitFor()
  await button(page, '发送').tap()
  await newest.getByRole('link', { name: '林夏' }).waitFor()
  await button(newest, '@陈晨').waitFor()
  const [chen, lin] = [await app.controls.person('陈晨'), await app.controls.person('林夏')]
  expect(await app.controls.lastBody('/chat/add_media_ai_audio_chat')).toMatchObject({
    toUserId: chen.id,
    atUsers: { [lin.id]: '林夏' },
  })

  await hold(newest.getByRole('button', { name: /^语音，/ }), page.getByRole('menu'))
  await choose(page, '撤回')
  await newest.getByText('已撤回').waitFor()
  // It has no menu, and the post behind it stays closed.
  await hold(newest.getByText('已撤回'), 700)
  await expect.poll(() => comments(card).count()).toBe(5)

  await button(card, '4人点赞').tap()
  await button(screen(page, '/mediaLikes'), '田甜').waitFor()
  await page.goBack()
  await button(card, '评论和点赞').tap()
  await button(page, '取消收藏').waitFor()
  await button(page, '更多').tap()
  await choose(page, '投诉')
  await screen(page, '/complaintUser').waitFor()
})

test('a post’s page loads further comments and likers, and its card is saved', async () => {
  const { page } = await app.newUser()
  await openFeed(page)
  const card = post(feed(page), '在山顶等了')
  await scrollTo(page, button(card, '24人点赞'))
  await card.locator('time').tap()
  const detail = screen(page, '/mediaDetail')
  await expect.poll(() => comments(detail).count()).toBe(10)
  await button(detail, '24人点赞').tap()
  await screen(page, '/mediaLikes').getByText('加好友').first().waitFor()
  await scrollTo(page, button(screen(page, '/mediaLikes'), '钱多多'))
  await page.goBack()
  await button(detail, '24人点赞').tap({ trial: true })
  await scrollTo(page, button(detail, '太美了！'))
  await expect.poll(() => comments(detail).count()).toBe(14)

  await button(page, '分享动态').tap()
  const share = screen(page, '/mediaShare')
  await share.getByRole('img', { name: '二维码' }).waitFor()
  await share.getByText('王大鹏').waitFor()
  const download = page.waitForEvent('download')
  await button(page, '保存').tap()
  await says(page, '已保存图片到手机的“下载”文件夹')
  await download
  await page.goBack()
  await share.waitFor({ state: 'detached' })
  await page.goBack()

  await button(page, '展开更多评论').tap()
  await expect.poll(() => comments(card).count()).toBe(14)
  await expect.poll(() => anyButton(page, '展开更多评论').count()).toBe(0)
})

test('of two pages of one’s own post only the upper sends a comment, and deleting reaches both and the feed', async () => {
  const { page } = await app.newUser()
  await openFeed(page)
  await post(feed(page), '第一次来').locator('time').tap()
  const details = page.locator('[data-route="/mediaDetail"]')
  await button(details, '头像').first().tap()
  await screen(page, '/user_profile').getByRole('listitem').getByRole('button').first().tap()
  await post(details.nth(1), '第一次来').waitFor()

  const sentBefore = (await app.controls.log('request', '/chat/add_media_ai_audio_chat')).length
  await talk(page)
  await expect.poll(() => comments(details.nth(1)).count()).toBe(2)
  await button(details.nth(1), '更多').tap()
  await choose(page, '删除动态')
  await expect.poll(() => details.getByText('动态已删除').count()).toBe(2)
  await expect.poll(() => feed(page).getByText('第一次来').count()).toBe(0)
  expect(await app.controls.log('request', '/chat/add_media_ai_audio_chat')).toHaveLength(sentBefore + 1)
})
