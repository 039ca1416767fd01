import type { Page } from 'playwright-core'
import { touch } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const recommendations = 50
const rounds = 5

interface Recommendations {
  users: object[]
  settingList: object[]
}

/** Dragging the cards of the stand-in directory. */
export function measureStandIn(): Promise<Figure[]> {
  return onSlowPhone({}, async ({ page, server, me }) => {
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
