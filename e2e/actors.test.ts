import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, chooseFiles, leave, says, screen, soundsPlayed, talk, touch, useApp } from './app'

const app = useApp()

const chatOf = (page: Page) => screen(page, '/ai_actor_chat')
const answersOf = (page: Page) => chatOf(page).locator('[data-own=false]')

async function write(page: Page, text: string) {
  await button(page, '输入文字').tap()
  await page.getByRole('textbox').fill(text)
  await button(page, '发送').tap()
}

async function pickPhoto(page: Page, buttonName: string) {
  await chooseFiles(button(page, buttonName), 'sandbox/assets/lake.jpg')
}

async function playOpeningLine(page: Page) {
  await chatOf(page).getByRole('group', { name: '语音开场白' }).getByRole('button', { name: /\d"/ }).tap()
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)
}

test('an actor answers a text, a voice and a photo, aloud or in writing', async () => {
  const { page } = await app.newUser()
  await button(page, '深夜食堂老板').tap()
  await playOpeningLine(page)
  await expect.poll(() => chatOf(page).getByText('开启新对话').count()).toBe(1)
  await write(page, '来一碗面')
  await answersOf(page).getByRole('button', { name: /\d"/ }).waitFor()

  await page.getByRole('switch', { name: '语音回复' }).tap()
  await talk(page)
  await answersOf(page).nth(1).getByRole('paragraph').waitFor()
  await pickPhoto(page, '发送图片')
  await answersOf(page)
    .nth(2)
    .getByText(/[。？]$/)
    .waitFor()
  await button(page, '图片').tap()
  await screen(page, '/imageDetail').locator('img').first().waitFor()
})

test('a chat that was left in the middle of an answer is whole, and scrolls back into the session before', async () => {
  const { page } = await app.newUser()
  await button(page, '健身教练阿力').tap()
  await button(page, '收起开场白').tap()
  await page.getByRole('switch', { name: '语音回复' }).tap()
  await write(page, '上一次')
  await answersOf(page)
    .getByText(/[。？]$/)
    .waitFor()
  await button(page, '开启新对话').tap()
  await button(page, '确定').tap()
  await chatOf(page).getByText('开启新对话').nth(1).waitFor()
  for (let count = 1; count <= 5; count++) await write(page, `第${count}个`)
  await answersOf(page).nth(5).waitFor()
  await leave(page, '/ai_actor_chat')

  await button(page, '健身教练阿力').tap()
  await button(page, '展开开场白').waitFor()
  await answersOf(page)
    .nth(4)
    .getByText(/[。？]$/)
    .waitFor()
  // Held back, so that the list stands still at its top before the page comes.
  const path = '/actor/get_previous_actor_session_chats'
  let answer = () => {}
  const mayAnswer = new Promise<void>(resolve => (answer = resolve))
  await page.route(`**${path}`, route => mayAnswer.then(() => route.continue()))
  const asked = page.waitForRequest(`**${path}`)
  const finger = await touch(chatOf(page).getByText('第4个'))
  await finger.moveBy(0, 700, 20)
  await asked
  const first = chatOf(page).getByText('第1个')
  const before = await first.boundingBox()
  answer()
  await chatOf(page).getByText('上一次').waitFor()
  expect((await first.boundingBox())!.y).toBeCloseTo(before!.y, -0.5)
  await expect.poll(() => chatOf(page).getByText('开启新对话').count()).toBe(1)
  await finger.lift()
})

test('the directory pages, follows its tags, and leads back into past chats', async () => {
  const { page } = await app.newUser()
  await button(page, '查看全部AI角色').tap()
  const directory = screen(page, '/ai_actor_list')
  const cards = directory.getByRole('listitem')
  await cards.nth(19).scrollIntoViewIfNeeded()
  await expect.poll(() => cards.count()).toBe(24)
  await page.getByRole('tab', { name: '学习' }).tap()
  await cards.first().getByText('图书管理员小白').tap()
  await chatOf(page).getByText('开启新对话').waitFor()
  await leave(page, '/ai_actor_chat')
  await button(page, '历时对话').tap()
  await screen(page, '/user_ai_actor_session_list')
    .getByRole('button', { name: '图书管理员小白 开启新对话' })
    .tap()
  await button(chatOf(page), '图书管理员小白').waitFor()
})

test('an actor is created, speaks its opening line, and is edited from its card', async () => {
  const { page } = await app.newUser()
  await button(page, '查看全部AI角色').tap()
  await page.getByRole('button', { name: '前往创建你的专属AI角色' }).tap()
  await page.getByLabel('角色形象描述').fill('戴眼镜的老师')
  await button(page, 'AI生成').tap()
  await button(page, '查看形象3').waitFor()
  await pickPhoto(page, '从相册选取')
  await button(page, '确定').tap()
  await button(page, '查看形象4').waitFor()
  await button(page, '未选择').tap()
  await button(page.getByRole('group', { name: '小溪' }), '选择').tap()
  await button(screen(page, '/add_ai_actor'), '小溪').tap({ trial: true })
  const texts = { 角色昵称: '王老师', 语音开场白: '上课啦', 角色设定: '你是老师', 对外简介: '教你数学' }
  for (const [name, text] of Object.entries(texts)) await page.getByRole('textbox', { name }).fill(text)
  await button(page, '创建').tap()
  await says(page, '创建成功')
  await playOpeningLine(page)
  await leave(page, '/ai_actor_chat')

  await button(page.getByRole('group', { name: '我的角色' }), '王老师').tap()
  await button(chatOf(page), '王老师').tap()
  await button(page, '编辑王老师').tap()
  await button(screen(page, '/edit_ai_actor'), '小溪').waitFor()
  await expect.poll(() => page.getByRole('textbox', { name: '语音开场白' }).inputValue()).toBe('上课啦')
  await page.getByRole('textbox', { name: '角色昵称' }).fill('王教授')
  await button(page, '修改').tap()
  await says(page, '编辑成功')
  await button(chatOf(page), '王教授').waitFor()
})
