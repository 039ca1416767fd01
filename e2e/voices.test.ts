import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import decodeQR from 'qr/decode.js'
import { expect, test } from 'vitest'
import { button, chooseFiles, closed, drag, hold, leave, says, screen, soundsPlayed, useApp } from './app'

const app = useApp()

const tile = (page: Page, name: string, route = '/home') =>
  screen(page, route).getByRole('group', { name, exact: true })
const detail = (page: Page) => screen(page, '/ai_speaker_detail')
const secondsPlayed = async (page: Page) => (await soundsPlayed(page)).map(({ duration }) => duration)

async function openVoice(name: string) {
  const user = await app.newUser()
  await button(user.page, 'AI声音').tap()
  // On its picture: an official voice has its sample in the middle.
  await button(tile(user.page, name), '详情').tap({ position: { x: 35, y: 20 } })
  return user
}

test('a sample is heard, a voice is put in use and another is cloned; both lists follow', async () => {
  const { page } = await app.newUser()
  const all = '/ai_user_speaker_list'
  await button(page, 'AI声音').tap()
  await tile(page, '小溪').getByRole('button', { name: /^语音/ }).tap()
  await expect.poll(() => soundsPlayed(page)).toHaveLength(1)
  await button(tile(page, '小溪'), '使用').tap()
  await tile(page, '小溪').getByText('使用中').waitFor()
  await expect.poll(() => button(tile(page, '我的声音'), '使用').isDisabled()).toBe(true)

  await button(page, '全部').tap()
  await button(tile(page, '电台腔', all), '使用').tap()
  await tile(page, '电台腔', all).getByText('使用中').waitFor()
  await button(screen(page, all), '克隆').tap()
  await tile(page, '我的声音', all).nth(1).waitFor()
  await leave(page, all)
  await tile(page, '我的声音').nth(1).waitFor()
  await tile(page, '电台腔').getByText('使用中').waitFor()
  await button(tile(page, '小溪'), '使用').waitFor()

  await button(page, '建议新音色').tap()
  await screen(page, '/chat').getByText('意见反馈').first().waitFor()
})

test('as a selector the list hands a voice to the actor form, also through all of the user’s own', async () => {
  const { page } = await openVoice('小溪')
  const form = screen(page, '/add_ai_actor')
  await page.getByText('立即创建').tap()
  await form.getByText('小溪').tap()
  await button(tile(page, '老周', '/ai_speaker_list'), '选择').tap()
  await form.getByText('老周').tap()
  await button(screen(page, '/ai_speaker_list'), '全部').tap()
  await button(tile(page, '电台腔', '/ai_user_speaker_list'), '选择').tap()
  await closed(page, '/ai_speaker_list')
  await expect.poll(() => form.getByText('电台腔').isVisible()).toBe(true)
})

test('a voice is recorded, corrected, tried and made; its page and the tab then offer it', async () => {
  const { page } = await openVoice('我的声音')
  await button(page, '上传语音').tap()
  await button(page, '试听（0次）').tap()
  await says(page, '请添加音频')

  await button(page, '中文').tap()
  await page.getByRole('option', { name: '英文' }).tap()
  await page.getByRole('option', { name: '英文', selected: true }).waitFor()
  await button(page, '确定').tap()
  await button(page.getByRole('alertdialog'), '确定').tap()
  await says(page, '克隆语言切换为英文')

  // The recording ends by itself at its longest.
  await hold(button(page, '按住说话'), button(page, '校正文本'))
  await button(page, '校正文本').tap()
  await page.getByRole('textbox', { name: '校正文本' }).fill('Good morning')
  await page.keyboard.press('Enter')
  await button(page, '试听（0次）').tap()
  await page.getByRole('region', { name: '试听语音' }).waitFor()
  await expect.poll(() => page.getByRole('textbox', { name: '校正文本' }).inputValue()).toBe('Good morning')

  await button(page, '开始生成').tap()
  await button(page, '开始生成AI语音机器人').tap()
  await button(page, '确定').tap()
  await button(page, '知道啦').tap()
  await button(detail(page), '使用').waitFor()
  await leave(page, '/ai_speaker_detail')
  await button(tile(page, '我的声音'), '使用').tap()
  await tile(page, '我的声音').getByText('使用中').waitFor()
})

test('an M4A is trimmed, heard and uploaded, an MP3 replaces it, and noise is refused', async () => {
  const { page } = await openVoice('我的声音')
  const editor = screen(page, '/processAudioList')
  const clip = page.getByRole('region', { name: '已上传的语音' })
  async function open(name: string, buffer: Buffer) {
    await chooseFiles(button(page, '上传本地音频'), { name, buffer, mimeType: 'audio/*' })
    await button(page.getByRole('group', { name }), '选择').tap()
  }
  async function listen(handle: string, by: number) {
    const before = (await secondsPlayed(page)).length
    await drag(page.getByRole('slider', { name: handle }), by, 0)
    await button(editor, '播放').tap()
    await page.waitForFunction(count => sounds.length > count, before)
    return (await secondsPlayed(page)).at(-1)!
  }
  await button(page, '上传语音').tap()

  await open('讲 "故事" #1.m4a', await readFile('e2e/sounds/fifteen_seconds.m4a'))
  await page.getByText('当前剪裁时长:15秒').waitFor()
  await button(page, '剪裁并上传').tap()
  await says(page, '上传语音时长需小于12秒')
  // The waveform is 258 pixels wide.
  expect(await listen('起点', 86)).toBeCloseTo(10, 0)
  expect(await listen('终点', -60)).toBeCloseTo(6.5, 0)
  await button(page, '剪裁并上传').tap()
  await clip.getByText('0:06').waitFor()

  await open('早上好.mp3', await readFile('e2e/sounds/four_seconds.mp3'))
  await page.getByText('当前剪裁时长:4秒').waitFor()
  await button(page, '剪裁并上传').tap()
  await clip.getByText('0:04').waitFor()

  await open('坏的.mp3', Buffer.from('no sound at all'))
  await says(page, '处理音频出错')
  await editor.waitFor({ state: 'detached' })
})

/** What the QR code in a picture says. */
async function codeIn(page: Page, png: Buffer): Promise<string> {
  const { data, ...size } = await page.evaluate(async base64 => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob())
    // The code stands in the lower right corner. Enlarged, as a camera sees it.
    const side = 0.4 * picture.width
    const canvas = new OffscreenCanvas(400, 400).getContext('2d')!
    canvas.drawImage(picture, picture.width - side, picture.height - side, side, side, 0, 0, 400, 400)
    return { width: 400, height: 400, data: [...canvas.getImageData(0, 0, 400, 400).data] }
  }, png.toString('base64'))
  return decodeQR({ ...size, data: Uint8Array.from(data) })
}

test('the owner hears, renames, publishes, shares, pictures and deletes a voice; the tab follows', async () => {
  const { page } = await openVoice('电台腔')
  const choose = async (action: string) => {
    await button(detail(page), '更多').first().tap()
    await page.getByRole('menuitem', { name: action }).tap()
  }
  await button(detail(page), '使用').tap()
  await detail(page).getByRole('textbox').fill('今晚的月亮很圆')
  await button(page, '文字转AI语音').tap()
  await button(detail(page), '更多').nth(1).waitFor()

  await choose('修改机器人名称')
  await page.getByLabel('名称').fill('  ')
  await button(page, '完成').tap()
  await says(page, '名称不能为空')
  await page.getByLabel('名称').fill(' 夜航 ')
  await button(page, '完成').tap()
  await detail(page).getByRole('heading', { name: '夜航' }).waitFor()

  await button(page, '仅自己可见').tap()
  await page.getByRole('radio', { name: '公开' }).tap()
  await button(page, '修改').tap()
  await button(detail(page), '公开').waitFor()

  await choose('分享机器人')
  await page.getByRole('img', { name: '二维码' }).waitFor()
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, '保存').tap()])
  expect(await codeIn(page, await readFile(await download.path()))).toContain(`${app.url}/scan?code=`)
  await leave(page, '/aiSpeakerShare')

  await button(detail(page), '更多').first().tap()
  await chooseFiles(page.getByRole('menuitem', { name: '更新机器人头像' }), 'sandbox/assets/tea.jpg')
  await button(page, '确定').tap()
  await detail(page).locator('section img').waitFor()
  await leave(page, '/ai_speaker_detail')
  await tile(page, '夜航').locator('img').waitFor()

  await button(tile(page, '夜航'), '详情').tap()
  await choose('删除机器人')
  await button(page, '确定').tap()
  await detail(page).waitFor({ state: 'detached' })
  await tile(page, '我的声音').waitFor()
  await tile(page, '夜航').waitFor({ state: 'detached' })
})
