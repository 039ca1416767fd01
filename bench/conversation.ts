import type { Page } from 'playwright-core'
import { button, closed, conversationRow } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone, type SlowPhone } from './slow_phone'

const messages = 10_000
const unread = 1000
const openings = 7
const pushes = 15
/** Until a screen has slid in, and what it draws beyond its edges is there. */
const settleMilliseconds = 1500

export async function measureConversation(): Promise<Figure[]> {
  return onSlowPhone({ messages, unread }, async phone => {
    const { page } = phone
    // Screens are fetched when the phone is idle; opening another conversation makes sure of it.
    await timeToOpen(page, '意见反馈')
    await leave(page)
    const withUnread = await timeToOpen(page, phone.friend.name)
    await page.waitForTimeout(settleMilliseconds)
    const pushTimes: number[] = []
    while (pushTimes.length < pushes) pushTimes.push(await timeToShow(phone, `推送 ${pushTimes.length}。`))

    const times: number[] = []
    while (times.length < openings) {
      await leave(page)
      times.push(await timeToOpen(page, phone.friend.name))
    }
    const goal = 'at most 150 ms'
    return [
      { figure: 'opening a conversation of 10,000 messages', value: milliseconds(median(times)), goal },
      { figure: 'the same with 1,000 unread, once', value: milliseconds(withUnread), goal },
      {
        figure: 'a pushed message, socket to screen',
        value: milliseconds(median(pushTimes)),
        goal: 'at most 50 ms',
      },
    ]
  })
}

async function leave(page: Page) {
  await button(page, '返回').tap()
  await closed(page, '/chat')
  await page.waitForTimeout(settleMilliseconds)
}

/** In the page: done when a frame with a row that says `text` has been drawn; gives the clock's time. */
function whenDrawn(text: string): Promise<number> {
  const isThere = () =>
    document.querySelector('[data-route="/chat"] [role=listitem]:last-child')?.textContent.includes(text)
  return new Promise(resolve => {
    const drawn = new MessageChannel()
    drawn.port1.onmessage = () => resolve(performance.timeOrigin + performance.now())
    const look = () => (isThere() ? drawn.port2.postMessage(null) : requestAnimationFrame(look))
    requestAnimationFrame(look)
  })
}

/** From the tap on its row to the frame with its messages. */
export async function timeToOpen(page: Page, title: string): Promise<number> {
  const row = await conversationRow(page, title)
  const tapped = await page.evaluateHandle(() => {
    const tap = { time: 0 }
    const note = () => (tap.time = performance.timeOrigin + performance.now())
    addEventListener('click', note, { capture: true, once: true })
    return tap
  })
  const drawn = page.evaluate(whenDrawn, '')
  // Playwright's own tap would work in the page meanwhile.
  const { x, y, width, height } = (await row.boundingBox())!
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  return (await drawn) - (await tapped.jsonValue()).time
}

/** From the moment at which the server is asked to send it, on the same machine. */
async function timeToShow({ page, server, me, friend }: SlowPhone, text: string): Promise<number> {
  const drawn = page.evaluate(whenDrawn, text)
  await page.waitForTimeout(settleMilliseconds / 2)
  const sent = Date.now()
  await server.write(friend.id, me.id, text)
  return (await drawn) - sent
}
