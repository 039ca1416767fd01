import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Script } from '../sandbox/controls'
import { MQTTMessageType } from '../src/model/push_message'
import { button, openConversation, screen, talk, useApp, type UserPhone } from './app'

const app = useApp()

const sendPath = '/chat/add_ai_audio_chat'
const lostReply = { performs: true, httpStatus: 502 }
const lostRequest = { httpStatus: 502 }
/** Only the rows near the view are drawn: on so high a screen that is all of them. */
const highScreen = { height: 1500 }

/** The messages as lines such as "阿青: 在吗 ✗". What the sandbox has understood of a recording is "(spoken)". */
const conversation = (page: Page) =>
  screen(page, '/chat')
    .locator('article[data-body=voice]')
    .evaluateAll(rows =>
      rows.map(row => {
        const sender = row.querySelector('[aria-label$=的头像]')!.ariaLabel!.replace('的头像', '')
        const text = /第.句/.exec(row.textContent)?.[0] ?? '(spoken)'
        return `${sender}: ${text}${row.querySelector('[aria-label=发送失败]') ? ' ✗' : ''}`
      }),
    )
const shows = ({ page }: UserPhone, line: string) => expect.poll(() => conversation(page)).toContain(line)
const requestCount = async () => (await app.controls.log('request', sendPath)).length

/** Somebody with an AI voice in use. */
async function person(name: string) {
  const user = await app.controls.newUser(name)
  const { officialSpeakers } = await app.controls.as<{ officialSpeakers: { id: string }[] }>(
    user.id,
    '/speaker/get_head_spks',
  )
  await app.controls.as(user.id, '/speaker/switch_spk', { speakerId: officialSpeakers[0]!.id })
  return user
}

async function write({ page }: UserPhone, text: string) {
  await button(page, '输入文字生成AI语音').tap()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: /^AI机器人:/ }).waitFor()
  await dialog.getByRole('textbox').fill(text)
  await button(page, '文字转AI语音').tap()
  await dialog.getByRole('button', { name: /^语音，/ }).waitFor()
  await button(page, '发送').tap()
}

/** Lets one message be sent, and the server meet it with a mishap. */
async function send(act: () => Promise<unknown>, mishap?: Omit<Script, 'path'>) {
  // A message tells its time to the second, and nothing else of its place.
  await app.controls.ask('clock', { seconds: 1 })
  if (mishap) await app.controls.reply({ path: sendPath, ...mishap })
  const before = await requestCount()
  await act()
  await expect.poll(requestCount).toBe(before + 1)
}

/** Keeps the next message of this phone on its way. Gives what lets it arrive. */
async function slowDown({ context }: UserPhone) {
  let letPass = () => {}
  const passage = new Promise<void>(resolve => (letPass = resolve))
  async function carry(route: Route) {
    await passage
    // It arrives also if the phone has given up waiting.
    const response = await route.fetch()
    await route.fulfill({ response }).catch(() => {})
  }
  await context.route(`**${sendPath}`, carry, { times: 1 })
  return async () => letPass()
}

test('two phones end with the same conversation, whatever is lost, late or doubled on the way', async () => {
  const { controls } = app
  const users = [await person('阿青'), await person('小白')] as const
  const [qing, bai] = await Promise.all([
    app.openSignedIn(users[0], highScreen),
    app.openSignedIn(users[1], highScreen),
  ])
  // Gives both lists their row.
  await controls.write(qing.id, bai.id, '你好')
  await controls.write(bai.id, qing.id, '你好')
  await Promise.all([openConversation(qing.page, bai.name), openConversation(bai.page, qing.name)])

  await send(() => talk(qing.page), lostReply)
  await shows(bai, '阿青: (spoken)')

  for (const { id } of [qing, bai]) await controls.holdBack(id, MQTTMessageType.PushChat)
  await send(() => write(qing, '第一句'), lostReply)
  // For all that this phone knows so far.
  await shows(qing, '阿青: 第一句 ✗')
  await send(() => talk(bai.page))
  await send(() => write(qing, '第二句'), lostRequest)
  await send(() => write(bai, '第三句'), { performs: true, never: true })
  await send(() => write(bai, '第四句'), { never: true })

  // The app is closed over both, and opened a minute later.
  await bai.context.addInitScript(() => {
    const { now, parse } = Date
    Date.now = () => now() + 55_000
    // What the server says of the time.
    Date.parse = text => parse(text) + 55_000
  })
  await bai.page.reload()
  await openConversation(bai.page, qing.name)
  await shows(bai, '小白: 第四句 ✗')
  for (const { id } of [qing, bai]) await controls.release(id)

  const letArrive = await slowDown(qing)
  await write(qing, '第五句')
  await shows(qing, '阿青: 第五句')
  await send(() => write(bai, '第六句'))
  await shows(qing, '小白: 第六句')
  await send(letArrive)

  const arrived = [
    '阿青: (spoken)',
    '阿青: 第一句',
    '小白: (spoken)',
    '小白: 第三句',
    '小白: 第六句',
    '阿青: 第五句',
  ]
  async function expectEnd({ page }: UserPhone, failed: string) {
    const sorted = async () => {
      const lines = await conversation(page)
      return [lines.filter(line => !line.endsWith('✗')), lines.filter(line => line.endsWith('✗'))]
    }
    await expect.poll(sorted).toEqual([arrived, [failed]])
  }
  const ends = [
    [qing, bai, '阿青: 第二句 ✗'],
    [bai, qing, '小白: 第四句 ✗'],
  ] as const
  for (const [phone, other, failed] of ends) {
    await controls.delivered(phone.id)
    await expectEnd(phone, failed)
    // What is stored says the same.
    await phone.page.reload()
    await openConversation(phone.page, other.name)
    await expectEnd(phone, failed)
  }
}, 400_000)
