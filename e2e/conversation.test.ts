import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serviceAccountId } from '../sandbox/people'
import { SessionType } from '../src/model/enum/enums'
import {
  button,
  chooseFiles,
  closed,
  conversationRow,
  drag,
  hold,
  homeBar,
  leave,
  openConversation,
  pressBack,
  says,
  screen,
  soundsPlayed,
  talk,
  touch,
  useApp,
} from './app'

const app = useApp()

const rows = (page: Page) => screen(page, '/chat').getByRole('listitem')
const row = (page: Page, text: string) => rows(page).filter({ hasText: text })
const voices = (page: Page) => rows(page).getByRole('button', { name: /^语音/ })
const badge = (page: Page, name: RegExp) => page.getByRole('button', { name })

/** Waits until it stands between the two bars. */
const expectInView = (target: Locator) =>
  expect
    .poll(async () => {
      const box = await target.boundingBox()
      return box !== null && box.y > 50 && box.y + box.height < 706
    })
    .toBe(true)

/** Where its upper edge is, once it has stood still for some frames. */
const restingPlace = (target: Locator) =>
  target.evaluate(async element => {
    let [top, stillFrames] = [NaN, 0]
    while (stillFrames < 5) {
      await new Promise(requestAnimationFrame)
      const now = element.getBoundingClientRect().top
      ;[top, stillFrames] = [now, now === top ? stillFrames + 1 : 0]
    }
    return top
  })

async function choose(message: Locator, action: string) {
  const item = message.page().getByRole('menuitem', { name: action })
  await hold(message, item)
  await item.tap()
}

test('李小雨’s voice is heard and answered by holding to talk, and she answers while the user watches', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '李小雨')
  await voices(page).tap()
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)

  await talk(page)
  await expect.poll(() => voices(page).count()).toBe(3)
  await expectInView(rows(page).last())
  await expect.poll(() => badge(page, /条新消息/).count()).toBe(0)

  await leave(page, '/chat')
  await expect.poll(async () => (await conversationRow(page, '李小雨')).getByLabel(/未读/).count()).toBe(0)
})

test('the three badges of a long unread group lead to their messages', async () => {
  const { page, id } = await app.newUser()
  await openConversation(page, '我们小区')
  for (const [count, text] of [
    [3, '欢迎搬来'],
    [2, '周六的安排'],
    [1, '要不要来一箱'],
  ] as const) {
    await button(page, `${count}条消息@你`).tap()
    const highlighted = page.locator('[data-highlighted=true]', { hasText: text })
    await highlighted.waitFor()
    await expectInView(highlighted)
  }
  const mention = row(page, '要不要来一箱')
  const place = await restingPlace(mention)
  const [zhang, group] = [await app.controls.person('张三'), await app.controls.group(id, '我们小区')]
  for (const text of ['还有人在吗', '明天见'])
    await app.controls.write(zhang.id, group, text, SessionType.Group)
  await button(page, '2条新消息').waitFor()
  expect(Math.abs((await restingPlace(mention)) - place)).toBeLessThan(2)
  expect(await page.locator('[data-highlighted=true]').count()).toBe(1)
  await drag(mention, 0, 60)
  await page.locator('[data-highlighted=true]').waitFor({ state: 'detached' })

  await badge(page, /^\d{3}条新消息/).tap()
  await expectInView(row(page, '— 上次浏览到这里 —'))
  await badge(page, /^\d{3}条新消息/).waitFor({ state: 'detached' })

  await button(page, '2条新消息').tap()
  await expectInView(row(page, '明天见'))
  await expect
    .poll(async () => (await rows(page).allTextContents()).slice(-3))
    .toEqual(['— 以下是新的消息 —', '还有人在吗', '明天见'].map(text => expect.stringContaining(text)))
  await expect.poll(() => badge(page, /条(新消息|消息@你)/).count()).toBe(0)
})

test('the long group is paged back to its first message, and no row ever jumps', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '我们小区')
  await expectInView(row(page, '年糕也欢迎你'))
  // Whatever is loaded, drawn or dropped after a step, the row in the middle has moved by that step alone.
  const worstJump = await screen(page, '/chat')
    .getByRole('list', { name: '聊天记录' })
    .evaluate(async list => {
      const scroller = list.parentElement!.parentElement!
      let worst = 0
      while (!list.textContent.includes('加入群聊') || list.getBoundingClientRect().top < 0) {
        scroller.scrollTop -= 300
        const middle = [...list.children].find(child => child.getBoundingClientRect().bottom > 400)!
        const { top } = middle.getBoundingClientRect()
        for (let frame = 0; frame < 4; frame++) {
          await new Promise(requestAnimationFrame)
          worst = Math.max(worst, Math.abs(middle.getBoundingClientRect().top - top))
        }
      }
      return worst
    })
  expect(worstJump).toBeLessThan(2)
  await badge(page, /条新消息/).waitFor({ state: 'detached' })
})

test('a recalled message goes from both phones; deleted ones from one, for good', async () => {
  const [me, friend] = [await app.newUser(), await app.newUser()]
  const { page } = me
  for (const text of ['第一句', '第二句', '第三句']) await app.controls.write(friend.id, me.id, text)
  await openConversation(page, friend.name)
  await talk(page)
  await openConversation(friend.page, me.name)
  await voices(friend.page).waitFor()

  await choose(voices(page), '撤回')
  for (const phone of [page, friend.page]) {
    await row(phone, '撤回').waitFor()
    await expect.poll(() => voices(phone).count()).toBe(0)
  }

  await choose(row(page, '第一句'), '多选')
  await button(page, '删除选中消息').tap()
  await says(page, '请选择需要删除的消息')
  for (const text of ['第一句', '第三句']) await row(page, text).getByRole('checkbox').tap()
  await button(page, '删除选中消息').tap()
  await leave(page, '/chat')
  await openConversation(page, friend.name)
  await expect.poll(() => row(page, '句').allTextContents()).toEqual(['第二句'])
})

test('the back button ends the selecting of messages, and its next press finds the conversation to close', async () => {
  const { page, context } = await app.newUser()
  const session = await context.newCDPSession(page)
  const problems: string[] = []
  session.on('Audits.issueAdded', ({ issue }) =>
    problems.push(issue.details.genericIssueDetails?.errorType ?? issue.code),
  )
  await session.send('Audits.enable')
  await openConversation(page, '李小雨')
  await choose(voices(page).last(), '多选')
  await button(page, '删除选中消息').waitFor()
  await page.goBack()
  await button(page, '删除选中消息').waitFor({ state: 'detached' })
  await pressBack(page, '/chat')
  // What a test takes for the button steps on every entry. A phone's closes the app when all are marked so.
  expect(problems).not.toContain('NavigationEntryMarkedSkippable')
})

test('a swipe from the left edge closes the conversation, unless it is short or the back button has other work', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '李小雨')
  const swipe = async (right: number) => {
    const finger = await touch(screen(page, '/chat'), 5)
    await finger.moveBy(right, 0)
    const { x } = (await screen(page, '/chat').boundingBox())!
    // A finger that rests flings nothing.
    await page.waitForTimeout(150)
    await finger.lift()
    return x
  }
  await choose(voices(page).last(), '多选')
  expect(await swipe(250)).toBeCloseTo(250, -1)
  await button(page, '删除选中消息').waitFor({ state: 'detached' })
  await swipe(100)
  await expect.poll(async () => (await screen(page, '/chat').boundingBox())!.x).toBe(0)
  await swipe(250)
  await closed(page, '/chat')
  await homeBar(page).tap({ trial: true })
})

test('the first voice can be recorded when the network has gone since the conversation was opened', async () => {
  const { page, context } = await app.newUser()
  const fetched = page.waitForResponse(response => response.url().includes('recorder_worklet'))
  await openConversation(page, '李小雨')
  await (await fetched).finished()
  await context.setOffline(true)
  await talk(page)
  expect(await page.evaluate(() => said)).not.toContain('录音失败，请重试')
})

test('a voice arrives though the user leaves while it is recognised; the dark around it takes every tap', async () => {
  const { page } = await app.newUser()
  const slowly = () => app.controls.reply({ path: '/voice/asr', performs: true, delayMs: 3000 })
  const recognising = page.getByText('语音识别中...')
  await openConversation(page, '李小雨')
  const sent = await voices(page).count()

  await slowly()
  // By the space bar, as by a finger.
  await button(page, '按住说话').focus()
  await page.keyboard.down('Space')
  await page.locator('[aria-label=录音秒数][aria-valuenow="2"]').waitFor()
  await page.keyboard.up('Space')
  await recognising.waitFor()
  await page.touchscreen.tap(30, 30)
  expect(await screen(page, '/chat').count()).toBe(1)
  await pressBack(page, '/chat')
  await openConversation(page, '李小雨')
  await expect.poll(() => voices(page).count()).toBeGreaterThan(sent)

  await button(page, '返回').tap()
  await button(homeBar(page), '动态').tap()
  await button(page, '发动态').tap()
  await slowly()
  await talk(page)
  await recognising.waitFor()
  await page.goBack()
  await button(page.getByRole('alertdialog'), '取消').tap()
  await screen(page, '/addMedia')
    .getByRole('button', { name: /^语音，/ })
    .waitFor()
})

test('a picture goes only to the conversation on top, not to one that opened the picker before', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '李小雨')
  await button(page, '发送图片').tap()
  await screen(page, '/photoSelector').waitFor()
  await pressBack(page, '/photoSelector')
  await leave(page, '/chat')

  await openConversation(page, '意见反馈')
  await button(page, '发送图片').tap()
  await chooseFiles(button(page, '从手机添加照片'), 'sandbox/assets/lake.jpg')
  await page.getByRole('checkbox', { checked: true }).waitFor()
  await button(page, '发送').tap()
  await row(page, '感谢你的反馈').waitFor()
  await expectInView(rows(page).getByRole('button', { name: '图片', exact: true }))
  const sent = await app.controls.log('request', '/chat/add_image_chat')
  expect(sent).toMatchObject([{ body: { sessionId: serviceAccountId } }])
})
