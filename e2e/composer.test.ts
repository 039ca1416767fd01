import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { AudioType } from '../src/model/enum/enums'
import { button, leave, openConversation, says, screen, soundsPlayed, useApp } from './app'

const app = useApp()

const chat = (page: Page) => screen(page, '/chat')
const field = (page: Page) => page.getByRole('dialog').getByRole('textbox')

/** Opens a composer, whose field takes the keyboard by itself. */
async function openComposer(page: Page, name: string) {
  await button(page, name).tap()
  await field(page).and(page.locator(':focus')).waitFor()
}

/** A new user with an AI voice in use, which still sleeps. */
async function userWithVoice() {
  const user = await app.controls.newUser()
  const { officialSpeakers } = await app.controls.as<{ officialSpeakers: { id: string; name: string }[] }>(
    user.id,
    '/speaker/get_head_spks',
  )
  const speaker = officialSpeakers[0]!
  await app.controls.as(user.id, '/speaker/switch_spk', { speakerId: speaker.id })
  return { ...(await app.openSignedIn(user)), speaker }
}

test('a text with emoji reaches 意见反馈; offline its row fails', async () => {
  const { page, context } = await app.newUser()
  await openConversation(page, '意见反馈')
  await openComposer(page, '输入文字')
  await page.keyboard.insertText('很好用')
  await page.keyboard.press('ArrowLeft')
  await button(page, '表情').tap()
  await button(page, '哈哈').tap()
  await button(page, '我爱你').tap()
  await button(page, '表情').tap()
  await page.keyboard.insertText('真')
  await button(page, '发送').tap()
  await chat(page).getByAltText('[我爱你]').waitFor()
  await expect
    .poll(() => app.controls.lastBody('/chat/add_text_chat'))
    .toMatchObject({ text: '很好[哈哈][我爱你]真用' })

  await context.setOffline(true)
  await openComposer(page, '输入文字')
  await page.keyboard.insertText('还在吗')
  await button(page, '发送').tap()
  await chat(page).getByRole('img', { name: '发送失败' }).waitFor()
  expect(await chat(page).getByText('还在吗').count()).toBe(1)
})

test.each([
  ['意见反馈', '输入文字'],
  ['李小雨', '输入文字生成AI语音'],
])(
  'with %s, neither a tap beside the composer nor leaving the conversation loses a text',
  async (name, opener) => {
    const { page } = await app.newUser()
    await openConversation(page, name)
    const tapBeside = async () => {
      await page.touchscreen.tap(180, 100)
      await field(page).waitFor({ state: 'detached' })
    }
    await openComposer(page, opener)
    await page.keyboard.insertText('我马上')
    await tapBeside()
    await openComposer(page, opener)
    await page.keyboard.insertText('到')
    await expect.poll(() => field(page).textContent()).toBe('我马上到')
    await tapBeside()
    await leave(page, '/chat')
    await openConversation(page, name)
    await openComposer(page, opener)
    expect(await field(page).textContent()).toBe('我马上到')
  },
)

test('a conversation stays still while the keyboard opens for its composer', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '意见反馈')
  const heightOf = async (name: string) => (await chat(page).getByRole('button', { name }).boundingBox())!.y
  const before = await heightOf('常见问题')
  await openComposer(page, '输入文字')
  const { width, height } = page.viewportSize()!
  await page.setViewportSize({ width, height: height - 300 })
  await expect.poll(async () => (await page.getByRole('dialog').boundingBox())!.y).toBeLessThan(height - 300)
  expect(await heightOf('常见问题')).toBe(before)
})

test('a text wakes the AI voice, is heard, saved and sent; then a phrase is', async () => {
  const { page, speaker } = await userWithVoice()
  await openConversation(page, '李小雨')
  await openComposer(page, '输入文字生成AI语音')
  await button(page, `AI机器人:${speaker.name}`).waitFor()
  await page.keyboard.insertText('周六一起去爬山吧')
  await button(page, '发送').tap()
  await says(page, '请将文字转语音或选择AI常用语')

  await button(page, '文字转AI语音').tap()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^语音，/ })
    .tap()
  expect(await app.controls.lastBody('/speaker/use_spk')).toMatchObject({ speakerId: speaker.id })
  await expect.poll(() => soundsPlayed(page)).toMatchObject([{ kind: 'audio' }])

  await page.getByRole('dialog').getByRole('button', { name: '更多' }).tap()
  const download = page.waitForEvent('download')
  await page.getByRole('menuitem', { name: '下载语音' }).tap()
  await says(page, '语音存储在手机的“下载”文件夹')
  expect((await readFile(await (await download).path())).subarray(0, 4).toString()).toBe('RIFF')

  await button(page, '发送').tap()
  await chat(page).getByText('周六一起去爬山吧').waitFor()
  await expect
    .poll(() => app.controls.lastBody('/chat/add_ai_audio_chat'))
    .toMatchObject({ audioType: AudioType.AIClone })

  await openComposer(page, '输入文字生成AI语音')
  await page.getByRole('group', { name: 'AI常用语' }).getByText('我马上就到。').tap()
  await button(page, '发送').tap()
  await chat(page).getByText('我马上就到。').waitFor()
  await expect
    .poll(() => app.controls.lastBody('/chat/add_ai_audio_chat'))
    .toMatchObject({ audioType: AudioType.AICommon, speakerId: speaker.id })
  expect(await chat(page).getByRole('img', { name: '发送失败' }).count()).toBe(0)
})

test('in a group, "@" offers the members, and writing goes on afterwards', async () => {
  const { page } = await app.newUser()
  await openConversation(page, '饭搭子')
  await openComposer(page, '输入文字生成AI语音')
  await page.keyboard.type('hi@')
  await screen(page, '/at_chat_group_user_selector').waitFor()
  await page.goBack()
  await field(page).and(page.locator(':focus')).waitFor()
  await page.keyboard.insertText('大家')
  await expect.poll(() => field(page).textContent()).toBe('hi@大家')

  await button(page, '文字转AI语音').tap()
  await says(page, '请选择AI语音机器人')
  await button(page, 'AI机器人:未选择').tap()
  await screen(page, '/ai_speaker_list').waitFor()
})
