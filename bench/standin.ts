import type { Page } from 'playwright-core'
import { button, touch } from '../e2e/steps'
import { MQTTMessageType } from '../src/model/push_message'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone, type SlowPhone } from './slow_phone'

const recommendations = 50
const rounds = 5
const chats = 100
const answers = 15
/** Until a screen has slid in, or an answer is over. */
const settleMilliseconds = 1000

interface Recommendations {
  users: object[]
  settingList: object[]
}

/** Dragging the cards of the stand-in directory, and being answered in a long chat. */
export function measureStandIn(): Promise<Figure[]> {
  return onSlowPhone({}, async phone => {
    const { page, server, me } = phone
    const path = '/stand_in/get_recommend_users'
    const few = await server.as<Recommendations>(me.id, path)
    const many = (list: object[], idKey: string) =>
      Array.from({ length: recommendations }, (_, index) => ({
        ...list[index % list.length],
        [idKey]: `owner${index}`,
      }))
    await server.reply({
      path,
      data: { users: many(few.users, 'id'), settingList: many(few.settingList, 'userId') },
    })
    await page
      .getByRole('button', { name: /^AI分身/ })
      .first()
      .tap()

    const longest: number[] = []
    while (longest.length < rounds) longest.push(await longestFrameOfThrow(page))
    return [
      {
        figure: 'dragging a card of 50 stand-ins, work of the longest frame',
        value: milliseconds(median(longest)),
        goal: 'at most 16 ms',
      },
      {
        figure: "a stand-in's pushed answer, server to screen, 100 chats expanded",
        value: milliseconds(median(await timeAnswers(phone))),
        goal: 'at most 50 ms',
      },
    ]
  })
}

async function longestFrameOfThrow(page: Page): Promise<number> {
  const top = page.locator('article:not([inert] *)')
  await top.locator('img').first().waitFor()
  const card = (await top.elementHandle())!
  const finger = await touch(top)
  // A move is handed over at the beginning of its frame, and a message posted then arrives after the drawing.
  const frames = await page.evaluateHandle(() => {
    const times: number[] = []
    const onMove = () => {
      const start = performance.now()
      const drawn = new MessageChannel()
      drawn.port1.onmessage = () => times.push(performance.now() - start)
      drawn.port2.postMessage(null)
    }
    addEventListener('pointermove', onMove, true)
    addEventListener('pointerup', () => removeEventListener('pointermove', onMove, true), { once: true })
    return times
  })
  await finger.moveBy(160, 0, 40)
  await finger.lift()
  await card.waitForElementState('hidden')
  return Math.max(...(await frames.jsonValue()))
}

/** From the moment at which the server is asked to push, on the same machine. */
async function timeAnswers({ page, server, me, friend }: SlowPhone): Promise<number[]> {
  const chatOf = (id: string, senderId: string) => ({
    id,
    senderId,
    audio: { duration: 3_000_000, asrContent: `听起来很有意思，再多讲一点吧。${id}` },
  })
  const path = '/stand_in/get_latest_session'
  const visit = await server.as<{ session: object }>(me.id, path, { aiStandInUserId: friend.id })
  const earlier = Array.from({ length: chats }, (_, index) =>
    chatOf(`${index}`, index % 2 ? me.id : friend.id),
  )
  await server.reply({ path, data: { ...visit, session: { ...visit.session, chats: earlier } } })
  await server.reply({ path: '/stand_in/is_set_setting', data: true })
  await page.locator('article:not([inert] *)').getByRole('button', { name: '开始聊天' }).tap()
  // These voices have no sound, and an answer begins to play only after it has been shown.
  await button(page, '关闭自动播放').tap()
  await button(page, '展开').tap()

  const times: number[] = []
  while (times.length < answers) {
    const chat = chatOf(`answer${times.length}`, friend.id)
    const shown = page.evaluate(whenAnswered)
    await page.waitForTimeout(settleMilliseconds)
    const sent = Date.now()
    await server.push(me.id, MQTTMessageType.PushAIStandInChatAutoReply, { chat, isOver: false })
    times.push((await shown) - sent)
  }
  return times
}

/** In the page: the clock's time at the end of the next frame that has another row. */
async function whenAnswered(): Promise<number> {
  await new Promise(added =>
    new MutationObserver(added).observe(document.querySelector('[role=log]')!, { childList: true }),
  )
  await new Promise(requestAnimationFrame)
  await new Promise(resolve => setTimeout(resolve))
  return performance.timeOrigin + performance.now()
}
