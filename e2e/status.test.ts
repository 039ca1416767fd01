import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, closed, conversationRow, drag, says, screen, soundsPlayed, talk, useApp } from './app'

const app = useApp()

/** Somebody whose AI voice is chosen and awake. */
async function userWithVoice() {
  const { controls } = app
  const user = await controls.newUser()
  type Voices = { officialSpeakers: { id: string }[] }
  const { officialSpeakers } = await controls.as<Voices>(user.id, '/speaker/get_head_spks')
  await controls.as(user.id, '/speaker/use_spk', { speakerId: officialSpeakers[0]!.id })
  await expect.poll(() => controls.as(user.id, '/speaker/in_use_spk')).toHaveProperty('speaker')
  return app.openSignedIn(user)
}

const composer = (page: Page) => page.getByRole('dialog', { name: 'AI语音' })

async function record(page: Page) {
  await talk(page)
  await button(page, '移除语音').waitFor()
}

async function type(page: Page) {
  await button(page, '文字转语音').tap()
  await composer(page).getByRole('textbox').fill('今天不想上班')
  await button(page, '文字转AI语音').tap()
  await composer(page).getByRole('button', { name: '语音，' }).waitFor()
  await button(page, '发送').tap()
}

async function pickPhrase(page: Page) {
  await button(page, '文字转语音').tap()
  await button(page, '早上好！').tap()
  await button(page, '发送').tap()
}

async function recordAndRemove(page: Page) {
  await record(page)
  await button(page, '移除语音').tap()
}

test('a status is set with each kind of voice; its badge pulses, its dialog plays, and a friend sees it', async () => {
  const { page, id, name } = await userWithVoice()
  const friend = await app.newUser()
  await app.controls.write(id, friend.id, '看我的状态')
  const friendsRow = await conversationRow(friend.page, name)
  await button(page, '我').tap()
  await button(page, '我的主页').tap()

  const statuses = [
    { condition: '摸鱼', addVoice: record, text: '' },
    { condition: 'emo', addVoice: type, text: '今天不想上班' },
    { condition: '开心', addVoice: pickPhrase, text: '早上好！' },
    { condition: '摸鱼', addVoice: recordAndRemove },
  ]
  for (const { condition, addVoice, text } of statuses) {
    await button(page, '状态').tap()
    await addVoice(page)
    await button(page, '选择状态').tap()
    await page.getByRole('radio', { name: condition }).tap()
    await button(page, '确定').tap()
    await button(page, '完成').tap()
    await closed(page, '/editStatus')

    const badge = button(page, `状态：${condition}`)
    for (const shown of [badge, friendsRow.getByLabel(`状态：${condition}`)]) {
      const rings = await shown.evaluate(element => element.getAnimations({ subtree: true }).length)
      expect(rings).toBe(text === undefined ? 0 : 1)
    }
    if (text === undefined) continue

    await badge.tap()
    const dialog = page.getByRole('dialog', { name: '状态' })
    const before = (await soundsPlayed(page)).length
    await dialog.getByRole('button', { name: '语音，' }).tap()
    expect(await dialog.textContent()).toMatch(new RegExp(`^刚刚.*${text}${condition}$`))
    await expect.poll(() => soundsPlayed(page)).toHaveLength(before + 1)
    await button(page, '关闭').tap()
    await expect.poll(async () => (await soundsPlayed(page)).at(-1)!.state).not.toBe('playing')
    await dialog.waitFor({ state: 'detached' })
  }
}, 180_000)

test('the selector’s cards and thumbnails follow each other, and only its tick chooses', async () => {
  const { page } = await app.newUser({ height: 640 })
  await (await conversationRow(page, '李小雨')).getByLabel('状态：听音乐').waitFor()
  await button(page, '我').tap()
  await button(page, '我的主页').tap()
  await button(page, '状态').tap()
  const cards = page.getByRole('group', { name: '状态卡片' })
  const thumbnails = page.getByRole('radiogroup')
  /** Which of the 17 stands in the middle of each, in tenths. */
  const places = () =>
    cards
      .or(thumbnails)
      .evaluateAll(both =>
        both.map(one => Math.round((160 * one.scrollLeft) / (one.scrollWidth - one.clientWidth)) / 10),
      )
  const settled = async () => {
    const [card, thumbnail] = await places()
    return card === thumbnail && Number.isInteger(card) ? card! : -1
  }

  await button(page, '选择状态').tap()
  await drag(cards, -170, 0)
  await expect.poll(places).toEqual([1, 1])
  await button(page, '关闭').tap()
  await button(page, '完成').tap()
  await says(page, '请添加状态')

  await button(page, '选择状态').tap()
  await drag(cards, -170, 0)
  await drag(thumbnails, -150, 0)
  await expect.poll(settled).toBeGreaterThan(1)
  const chosen = (await page.getByRole('radio', { checked: true }).getAttribute('aria-label'))!
  await button(page, '确定').tap()
  await screen(page, '/editStatus').getByText(chosen).waitFor()
})
