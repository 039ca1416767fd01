import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  button,
  closed,
  drag,
  homeBar,
  leave,
  openConversation,
  says,
  screen,
  soundsPlayed,
  talk,
  useApp,
} from './app'

const app = useApp()

const [own, chat, directory] = ['/user_ai_stand_in', '/ai_stand_in_chat', '/ai_stand_in_list']
const control = (page: Page, route: string, name: string | RegExp) =>
  screen(page, route).getByRole('button', { name, exact: true })
const choose = (page: Page, option: string) => page.getByRole('checkbox', { name: option }).tap()
const bubbles = (page: Page, side: 'left' | 'right') => screen(page, chat).locator(`[data-side=${side}]`)
const topCard = (page: Page) => page.locator('article:not([inert] *)')
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const hears = (page: Page, count: number) => expect.poll(() => soundsPlayed(page)).toHaveLength(count)

/** From the second category on: only that must be answered. */
async function finishQuestionnaire(page: Page) {
  await choose(page, '音乐')
  for (const step of [3, 4, 5]) {
    await button(page, '下一个').tap()
    await page.getByText(`类别${step}`).waitFor()
  }
  await button(page, '创建AI分身').tap()
  // Not the toast: the banner of the first visitor may take its place at once.
  await button(page, '试聊').waitFor()
}

async function newUserWithStandIn() {
  const user = await app.controls.newUser('安安')
  const answers = { selectSetting: { 性格: ['开朗'] }, inputSetting: {}, inputSettingRequestIds: {} }
  await app.controls.as(user.id, '/stand_in/set_setting', answers)
  return user
}

/** A user who has a stand-in, to which 陈晨 has talked. */
async function newOwner() {
  const user = await newUserWithStandIn()
  const visitor = await app.controls.person('陈晨')
  const history = () =>
    app.controls.as(user.id, '/stand_in/get_user_history', { chatUserId: visitor.id, page: 1, size: 10 })
  await expect.poll(async () => (await history()).sessions).toHaveLength(2)
  return app.openSignedIn(user)
}

async function openOwnPage(page: Page) {
  await page.getByRole('navigation').getByRole('button').last().tap()
  await page.getByRole('button', { name: /^我的AI分身/ }).tap()
}

const openDirectory = (page: Page) =>
  control(page, '/home', /^AI分身/)
    .first()
    .tap()

test('the questionnaire refuses one text and takes another; then the 消息 tab knows the stand-in', async () => {
  const { page } = await app.newUser({ name: '安安' })
  await page.getByText('暂未创建').tap()
  await button(page, '下一个').tap()
  await says(page, '请选择或填写性格')
  await choose(page, '开朗')
  await page.getByLabel('自由填写').fill('？！')
  await button(page, '下一个').tap()
  await says(page, '您填写的「？！」不属于性格')
  await page.getByLabel('自由填写').fill('有点慢热')
  await button(page, '下一个').tap()
  await finishQuestionnaire(page)
  await control(page, own, '性格 开朗、有点慢热').waitFor()
  await leave(page, own)
  await screen(page, '/home').getByText('安安的分身', { exact: true }).waitFor()
  await expect.poll(() => page.getByText('暂未创建').count()).toBe(0)
})

test('who has a stand-in is never asked to make one, though the server couldn’t be asked', async () => {
  const user = await newUserWithStandIn()
  const failOnce = () => app.controls.reply({ path: '/stand_in/is_set_setting', httpStatus: 500 })
  await failOnce()
  const { page } = await app.openSignedIn(user)
  // Once the phone can receive pushes, it asks again.
  await page.getByRole('button', { name: /开始聊天→|暂未创建|安安的分身/ }).tap()
  await screen(page, chat).getByText('安安的分身', { exact: true }).waitFor()
  await leave(page, chat)
  await screen(page, '/home').getByText('安安的分身', { exact: true }).waitFor()
  await failOnce()
  await homeBar(page).getByRole('button').last().tap()
  await page.getByRole('button', { name: /^我的AI分身|开始创建/ }).tap()
  await control(page, own, '性格 开朗').waitFor()
  expect(await page.getByText(/暂未创建|开始创建/).count()).toBe(0)
})

test('the own page plays, generates and changes each part of the stand-in', async () => {
  const { page } = await newOwner()
  await openOwnPage(page)
  await control(page, own, '播放').tap()
  await hears(page, 1)
  await button(page, '使用「设定」AI生成').tap()
  await control(page, own, /我一直在/).waitFor()
  await button(page, '使用「基础信息」AI生成').tap()
  await control(page, own, '安安二号').waitFor()

  for (const [row, option, changed] of [
    ['职业 无', '学生', '职业 学生'],
    ['性格 开朗', '幽默', '性格 开朗、幽默'],
  ] as const) {
    await control(page, own, row).tap()
    await choose(page, option)
    await button(page, '确定').tap()
    await control(page, own, changed).waitFor()
  }
  for (const [title, text] of [
    ['修改姓名', '小安'],
    ['修改设定', '话不多，但是很会听别人说话。'],
  ] as const) {
    await page.getByTitle(title).tap()
    await page.getByRole('textbox').fill(text)
    await button(page, '完成').tap()
    await page.getByRole('textbox').waitFor({ state: 'detached' })
    await control(page, own, text).waitFor()
  }

  await page.getByTitle('修改开场白').tap()
  await page.getByRole('textbox').fill('晚上好，这里是小安的电台。')
  await page.getByRole('button', { name: /^声音/ }).tap()
  await page.getByRole('group', { name: '电台腔' }).getByRole('button', { name: '更多' }).tap()
  await page.getByText('修改机器人名称').tap()
  await screen(page, '/editAISpeakerName').getByRole('textbox').fill('夜话')
  await control(page, '/editAISpeakerName', /完成|确定/).tap()
  await page.getByRole('group', { name: '夜话' }).getByRole('button', { name: '使用' }).tap()
  await button(page, '声音 夜话').waitFor()
  await button(page, '确定').tap()
  await control(page, own, '晚上好，这里是小安的电台。').waitFor()
  await expect.poll(() => page.getByTitle('修改姓名').textContent()).toBe('小安')
})

test('a picture is generated, saved and put in use; its deletion reaches the page through the back button', async () => {
  const { page } = await newOwner()
  const pictures = '/ai_stand_in_setting_images'
  const shown = () => button(page, '修改配图').locator('img').getAttribute('src')
  await openOwnPage(page)
  const first = await shown()
  await button(page, '修改配图').tap()
  await button(page, '使用「设定」内容AI生成').tap()
  await page.getByRole('radio', { name: '图片2', checked: false }).waitFor()
  await Promise.all([page.waitForEvent('download'), button(page, '保存图片').tap()])
  await control(page, pictures, '修改').tap()
  await closed(page, pictures)
  await expect.poll(shown).not.toBe(first)

  await button(page, '修改配图').tap()
  await button(page, '删除图片').tap()
  await page.getByRole('radio', { name: '图片2' }).waitFor({ state: 'detached' })
  await page.goBack()
  await closed(page, pictures)
  await expect.poll(shown).toBe(first)
})

test('in the trial chat the owner speaks at the right and is answered at the left', async () => {
  const { page } = await newOwner()
  await openOwnPage(page)
  await button(page, '试聊').tap()
  await button(page, '展开').tap()
  await talk(page)
  await bubbles(page, 'right').getByText('安安').waitFor()
  await bubbles(page, 'left').waitFor()
  await expect.poll(() => page.getByRole('log').getByRole('progressbar').count()).toBe(0)
})

test('the cards are thrown away and come again; a chat is held, ended and found in the history', async () => {
  const { page, id } = await newOwner()
  await openDirectory(page)
  await topCard(page)
    .getByRole('button', { name: /李小雨的分身/ })
    .tap()
  await hears(page, 1)
  const { users } = await app.controls.as<{ users: object[] }>(id, '/stand_in/get_recommend_users')
  for (const index of users.keys()) {
    const card = await topCard(page).elementHandle()
    // The hint comes first: right after a fling, a tap is no click.
    if (index === 0) await button(page, '左右滑动切换').tap()
    else {
      await drag(topCard(page), 40, 0)
      await drag(topCard(page), index % 2 ? 150 : -150, 0)
    }
    await card!.waitForElementState('hidden')
  }
  await page.getByText('您已浏览完今日推荐，明天再来吧~').tap()
  await tab(page, '推荐').tap()
  await topCard(page).getByRole('button', { name: '开始聊天' }).tap()
  await hears(page, 2)

  await talk(page)
  await hears(page, 3)
  await button(page, '展开').tap()
  await button(page, '输入文字生成AI语音').tap()
  await button(page, 'AI机器人:未选择').tap()
  await screen(page, '/ai_speaker_list')
    .getByRole('group', { name: '小溪' })
    .getByRole('button', { name: '使用' })
    .tap()
  await screen(page, '/ai_speaker_list').getByText('使用中').waitFor()
  await leave(page, '/ai_speaker_list')
  await page.getByRole('group', { name: 'AI常用语' }).getByText('我马上就到。').tap()
  await button(page, '发送').tap()
  await bubbles(page, 'right').getByText('我马上就到。').waitFor()
  await bubbles(page, 'left').nth(1).waitFor()
  await button(page, '输入文字生成AI语音').tap()
  await page.getByRole('textbox').fill('周六一起去爬山吧')
  await button(page, '文字转AI语音').tap()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^语音，/ })
    .waitFor()
  await button(page, '发送').tap()
  await bubbles(page, 'right').getByText('周六一起去爬山吧').waitFor()
  await bubbles(page, 'left').nth(2).waitFor()
  await button(page, '结束聊天').tap()
  await page.getByText('你已主动结束该聊天').waitFor()

  await button(page, '历史记录').tap()
  await page.getByRole('button', { name: /已结束/ }).tap()
  await control(page, chat, '展开').tap()
  await screen(page, chat).getByText('周六一起去爬山吧').waitFor()
  await page.goBack()
  await leave(page, '/ai_stand_in_chat_history', chat)
  await tab(page, '我聊过的').tap()
  await control(page, directory, '继续聊天').tap()
  await button(page, '按住说话').waitFor()
  await expect.poll(() => screen(page, chat).getByRole('log').textContent()).toContain('语音开场白')
}, 180_000)

test('the owner finds a visitor’s session in the directory and in their conversation', async () => {
  const { page } = await newOwner()
  await openDirectory(page)
  await tab(page, '和我聊过的').tap()
  await button(page, '历史记录').tap()
  await page.getByRole('button', { name: /已结束/ }).tap()
  await page.getByText('对方已主动结束该聊天').waitFor()
  await leave(page, chat, '/user_ai_stand_in_chat_history', directory)

  await openConversation(page, '陈晨')
  await screen(page, '/chat').getByText('AI分身聊天').last().tap()
  await bubbles(page, 'left').getByText('想出去走走，要一起吗？').waitFor()
  await screen(page, chat).getByRole('heading', { name: /安安/ }).waitFor()
  await expect.poll(() => control(page, chat, '历史记录').count()).toBe(0)
})

test('somebody without a stand-in is led through the questionnaire and back into the chat', async () => {
  const { page } = await app.newUser()
  await button(page, '好友').tap()
  await screen(page, '/home')
    .getByRole('button', { name: /李小雨/ })
    .last()
    .tap()
  await button(page, '开始聊天').tap()
  await button(page, '创建AI分身').tap()
  await choose(page, '开朗')
  await button(page, '下一个').tap()
  await finishQuestionnaire(page)
  await leave(page, own)
  await talk(page)
  await button(page, '展开').tap()
  await bubbles(page, 'left').waitFor()
  await expect.poll(() => bubbles(page, 'right').count()).toBe(1)
})
