import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestControls } from '../sandbox/test_controls'
import { soon } from '../src/testing/waiting'
import type {} from './data_layer/main'
import { startPhone } from './phone'

let phone: Awaited<ReturnType<typeof startPhone>>
let server: TestControls
let page: Page
let me: string
let friend: string

const hasStarted = (window: Page) => window.waitForFunction(() => globalThis.app)
/** What a conversation holds whose messages contain `word`. */
const messagesWith = async (word: string) => {
  const all = await page.evaluate(id => app.messagesOf(id), friend)
  return all.filter(({ content }) => content.includes(word))
}
/** Lets a friend write many messages, one after another. Gives their texts. */
async function writeMany(word: string) {
  const texts = Array.from({ length: 150 }, (_, index) => `${word} ${index}`)
  for (const text of texts) await server.write(friend, me, text)
  return texts
}

beforeAll(async () => {
  phone = await startPhone(['e2e/data_layer/index.html'])
  ;({ server } = phone)
  friend = (await server.people()).find(({ name }) => name === '陈晨')!.id
  page = await phone.open()
  await hasStarted(page)
  me = (await page.evaluate(() => app.signInByCode('me@example.com'))).id
  // One can write only into conversations that are stored.
  await server.write(friend, me, '你好')
  await page.waitForFunction(id => app.SessionCache.querySessionById(id), friend)
})
afterAll(() => phone.close())

test('messages whose handling a reload cuts off come again and are stored once', async () => {
  const writing = writeMany('reload')
  // Each time a little later after the start, so that another step is cut.
  for (let pause = 0; pause < 60; pause += 12) {
    await page.reload()
    await hasStarted(page)
    await new Promise(resolve => setTimeout(resolve, pause))
  }
  const texts = await writing
  await soon(async () => expect(await messagesWith('reload')).toHaveLength(texts.length))
  expect((await messagesWith('reload')).map(({ content }) => content)).toEqual(texts)
  const unread = await page.evaluate(id => app.ChatCache.getUnreadChatsCount(id), friend)
  expect(unread).toBe(texts.length + 1)
})

test.each([
  ['has reached the server ends as sent', true, 0],
  ['has not reached the server stays', false, 1],
])('a message that was being sent at a reload and %s, once', async (word, performs, state) => {
  await server.reply({ path: '/chat/add_text_chat', never: true, performs })
  await page.evaluate(([id, text]) => void app.sendText(id!, text!), [friend, word])
  await soon(async () => {
    const requests = await server.log('request', '/chat/add_text_chat')
    expect(requests.at(-1)!.body).toMatchObject({ text: word })
  })
  // The server tells of the message on another way, too, before its reply.
  await new Promise(resolve => setTimeout(resolve, 100))
  await page.reload()
  await hasStarted(page)
  await soon(async () => expect(await messagesWith(word)).toMatchObject([{ state }]))
})

test('a second window takes over without a lost message', async () => {
  const former = page
  const writing = writeMany('window')
  const sending = former.evaluate(async id => {
    for (let index = 0; index < 1000; index++) await app.sendText(id, `own ${index}`)
  }, friend)
  const isOver = sending.catch(() => 'closed')
  await new Promise(resolve => setTimeout(resolve, 100))
  page = await phone.open()
  await hasStarted(page)
  const texts = await writing
  expect(await isOver).toBe('closed')
  await soon(async () => expect(await messagesWith('window')).toHaveLength(texts.length))
  expect((await messagesWith('window')).map(({ content }) => content)).toEqual(texts)

  const requests = await server.log('request', '/chat/add_text_chat')
  const sent = requests.flatMap(({ body }) => (String(body!.text).startsWith('own') ? [body!.text] : []))
  expect(sent.length).toBeGreaterThan(0)
  await soon(async () => {
    const own = await messagesWith('own')
    expect(own.filter(({ state }) => state === 0).map(({ content }) => content)).toEqual(sent)
  })
})

test('a window that hangs keeps no other from its messages', async () => {
  // Held in the debugger, it hangs for as long as the other needs, however slow the machine.
  const former = await page.context().newCDPSession(page)
  const isHeld = new Promise(resolve => former.once('Debugger.paused', resolve))
  await former.send('Debugger.enable')
  const hanging = former.send('Runtime.evaluate', { expression: 'debugger' })
  await isHeld
  page = await phone.open()
  await hasStarted(page)
  expect(await messagesWith('window')).not.toEqual([])
  // Fails unless it is still held.
  await former.send('Debugger.resume')
  await hanging
})
