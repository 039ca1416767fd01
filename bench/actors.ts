import type { Page } from 'playwright-core'
import { button } from '../e2e/steps'
import { type Figure, milliseconds } from './figure'
import { onSlowPhone, type SlowPhone } from './slow_phone'

const messages = 200
const rounds = 60
const portraits = 9
/** Until a screen has slid in. */
const settleMilliseconds = 1500

const nineInTen = (times: number[]) =>
  milliseconds(times.toSorted((one, other) => one - other)[Math.floor(times.length * 0.9)]!)

/** From a change until the page has been laid out with it, and until its frame has been painted. */
interface Timing {
  laidOut: number
  painted: number
}

const figures = (change: string, timings: Timing[], goal: string): Figure[] => [
  { figure: `${change}, on screen, 9 in 10`, value: nineInTen(timings.map(({ painted }) => painted)), goal },
  { figure: 'of that, script and layout', value: nineInTen(timings.map(({ laidOut }) => laidOut)), goal: '' },
]

export const measureActors = (): Promise<Figure[]> =>
  onSlowPhone({}, async phone => [
    ...figures("a piece of an actor's reply, 200 messages listed", await timePieces(phone), 'at most 16 ms'),
    ...figures(
      "a keystroke in an actor's form with nine portraits",
      await timeKeystrokes(phone.page),
      'at most 16 ms',
    ),
  ])

declare global {
  /** One piece of an answer, or one keystroke. */
  var change: () => void
}

/** In the page: from each change, made as a frame begins, until that frame has been drawn. */
async function timeFrames(count: number): Promise<Timing[]> {
  const times: Timing[] = []
  const drawn = new MessageChannel()
  while (times.length < count) {
    await new Promise(resolve => setTimeout(resolve, 60))
    await new Promise(requestAnimationFrame)
    const start = performance.now()
    change()
    // A new observer is called once in this frame, between its layout and its painting.
    let laidOut = 0
    const observer = new ResizeObserver(() => (laidOut = performance.now() - start))
    observer.observe(document.body)
    drawn.port2.postMessage(null)
    await new Promise(resolve => (drawn.port1.onmessage = resolve))
    times.push({ laidOut, painted: performance.now() - start })
    observer.disconnect()
  }
  return times
}

async function timePieces({ page, server, me }: SlowPhone): Promise<Timing[]> {
  const chats = Array.from({ length: messages }, (_, index) => ({
    id: `${index}`,
    senderId: index % 2 ? me.id : 'actor',
    chatType: 'Audio',
    state: 'Generated',
    createdAt: messages - index,
    audio: { duration: 3_000_000, asrContent: '（想了想）这个问题很有意思。我觉得，慢慢来就好。' },
  }))
  const data = { chats, latestSessionIds: [] }
  await server.reply({ path: '/actor/get_previous_actor_session_chats', code: 0, data })
  await button(page, '深夜食堂老板').tap()
  await page
    .locator('[data-own]')
    .nth(messages - 1)
    .waitFor()
  // The answer comes from inside the page, so that each piece has a known moment.
  await page.evaluate(() => {
    const usualFetch = fetch
    const answer = new ReadableStream<Uint8Array>({
      start(stream) {
        const send = (event: string, payload: object) =>
          stream.enqueue(
            new TextEncoder().encode(`event: ${event}\ndata: ${JSON.stringify({ payload })}\n\n`),
          )
        send('chat', { id: 'question', chatType: 'Text', content: '讲个故事', state: 'Generated' })
        send('replyChat', { id: 'reply', chatType: 'Audio', state: 'Sending', audio: {} })
        globalThis.change = () => send('replyChatText', { chatId: 'reply', text: '从前' })
      },
    })
    globalThis.fetch = async (address, request) =>
      (address as string).endsWith('text_chat') ? new Response(answer) : usualFetch(address, request)
  })
  await button(page, '输入文字').tap()
  await page.getByRole('textbox').fill('讲个故事')
  await button(page, '发送').tap()
  await page.waitForTimeout(settleMilliseconds)
  const times = await page.evaluate(timeFrames, rounds)
  await page.getByText('从前'.repeat(rounds)).waitFor()
  await button(page, '返回').tap()
  return times
}

async function timeKeystrokes(page: Page): Promise<Timing[]> {
  await button(page, '查看全部AI角色').tap()
  await page.getByRole('button', { name: '前往创建你的专属AI角色' }).tap()
  await page.getByLabel('角色形象描述').fill('老师')
  for (let count = 3; count <= portraits; count += 3) {
    await button(page, 'AI生成').tap()
    await button(page, `查看形象${count}`).waitFor()
  }
  await page.getByLabel('角色形象描述').focus()
  await page.waitForTimeout(settleMilliseconds)
  await page.evaluate(() => {
    globalThis.change = () => document.execCommand('insertText', false, '好')
  })
  return page.evaluate(timeFrames, rounds)
}
