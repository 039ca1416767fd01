import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { SessionType } from '../src/model/enum/enums'
import { button, confirmed, drag, openConversation, screen, soundStates, talk, useApp } from './app'

const app = useApp()

/** Several items play within one wait, and the built-in voice has to be loaded first. */
const patiently = { timeout: 60_000 }
const journey = 180_000

const topic = (page: Page) => screen(page, '/topicPlayer')
const control = (page: Page, name: string) => button(topic(page), name)

async function leave(page: Page) {
  await control(page, '关闭').tap()
  await topic(page).waitFor({ state: 'detached' })
}

async function choose(page: Page, action: string) {
  await control(page, '更多').tap()
  await page.getByRole('menuitem', { name: action }).tap()
}

test(
  "a group's topic is started, spoken into, answered, made public, closed and reopened by its notice",
  async () => {
    const { page } = await app.newUser()
    await openConversation(page, '周末爬山')
    await button(page, '话题').tap()
    await page.getByText('当前群聊只可发送和接收语音消息').waitFor()
    await button(page, '开启').tap()
    await topic(page).getByText('Waiting...').waitFor()
    await leave(page)
    await page.getByRole('button', { name: /话题模式.*进行中/ }).tap()

    await control(page, '录音').tap()
    await confirmed(page, () => talk(page))
    await topic(page).getByText(/说$/).nth(1).waitFor(patiently)
    await control(page, '录音').tap()
    await control(page, '播放').tap()
    await expect.poll(() => soundStates(page), patiently).toEqual(Array(4).fill('ended'))

    await control(page, '仅自己可见').tap()
    await page.getByRole('radio', { name: '公开' }).tap()
    await button(page, '修改').tap()
    await control(page, '公开').waitFor()
    await choose(page, '关闭话题')
    await page.getByRole('alertdialog').getByRole('button', { name: '关闭' }).tap()
    await topic(page).getByText('已结束').waitFor()
    await leave(page)

    await button(page, '按住说话').tap({ trial: true })
    await page.getByRole('link', { name: '话题' }).last().tap()
    await topic(page).getByText('你说').waitFor()
    await control(page, '公开').waitFor()
    await choose(page, '关闭话题')
    await page.getByText('话题模式已关闭，不可重复关闭').waitFor()
  },
  journey,
)

test(
  "a friend's topic opens with the conversation, takes an AI voice, and its end closes the recorder",
  async () => {
    const [user, friend] = [await app.controls.newUser(), await app.controls.newUser()]
    const { officialSpeakers } = await app.controls.as<{ officialSpeakers: { id: string }[] }>(
      user.id,
      '/speaker/get_head_spks',
    )
    await app.controls.as(user.id, '/speaker/switch_spk', { speakerId: officialSpeakers[0]!.id })
    const { page } = await app.openSignedIn(user)
    const conversation = { sessionId: user.id, sessionType: SessionType.User }
    await app.controls.as(friend.id, '/topic/start_session_topic', conversation)
    await app.controls.delivered(user.id)
    await openConversation(page, friend.name)
    await topic(page).getByText(`${friend.name}发起了话题模式`).waitFor()
    expect(await control(page, '仅自己可见').count()).toBe(0)

    await control(page, '输入文字生成AI语音').tap()
    await page.getByRole('group', { name: 'AI常用语' }).getByText('我马上就到。').tap()
    await confirmed(page, () => button(page, '发送').tap())
    await topic(page).getByText('我马上就到。').waitFor()

    await control(page, '录音').tap()
    await control(page, '按住说话').waitFor()
    await app.controls.as(friend.id, '/topic/stop_session_topic', conversation)
    await topic(page).getByText('已结束').waitFor()
    await control(page, '播放').tap()
    await control(page, '暂停').waitFor()
  },
  journey,
)

test(
  "the player's list closes by a tap beside it, and a line of another conversation's card is played",
  async () => {
    const { page } = await app.newUser()
    const sheet = screen(page, '/chatPlayerList')
    const player = screen(page, '/chatPlayer')
    await openConversation(page, '我们小区')
    await screen(page, '/chat').getByText('年糕也欢迎你').waitFor()
    await page.getByRole('button', { name: /^播放对话/ }).tap()
    await button(page, '播放列表').tap()
    await sheet.getByRole('region', { name: '当前播放对话' }).getByText('我们小区').waitFor()
    // Over the player's own close button, which must not get the tap.
    await button(page, '关闭播放列表').tap({ position: { x: 30, y: 27 } })
    await sheet.waitFor({ state: 'detached' })

    await button(page, '播放列表').tap()
    // Until the card has its rows, what a finger touches in it is about to be replaced.
    await sheet.getByLabel('上一段对话').waitFor({ state: 'attached' })
    await drag(sheet.getByRole('region', { name: '当前播放对话' }), 260, 0)
    await sheet
      .getByRole('region', { name: '上一段对话' })
      .getByRole('button', { name: /^张三丰发送了1条语音和1段文字/ })
      .tap()
    await player.getByText('贫道也来讲讲那天的事').waitFor()
    await expect.poll(() => player.getByRole('button', { name: '周末爬山' }).first().isVisible()).toBe(true)
    await page.goBack()
    await page.getByRole('button', { name: '播放对话：我们小区' }).tap({ trial: true })
  },
  journey,
)
