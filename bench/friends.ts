import type { Page } from 'playwright-core'
import { button, screen } from '../e2e/steps'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { onSlowPhone, restart } from './slow_phone'

const rounds = 5

/** The friends' tab, and the picker over the same people. */
export function measureFriends(): Promise<Figure[]> {
  return onSlowPhone({ friends: 2000 }, async ({ page }) => {
    const openings: number[] = []
    while (openings.length < rounds) {
      await restart(page)
      openings.push(await timeUntil(button(page, '好友'), 'h2[class*=letter]'))
    }
    const frames = await framesPerSecond(page)

    await button(page, '分组').tap()
    await button(page, '添加分组').tap()
    const picker = '[data-route="/friendsSelector"]'
    const pickerOpening = await timeUntil(button(page, '添加分组成员'), `${picker} h2`)
    const ticks: number[] = []
    const row = screen(page, '/friendsSelector').getByRole('checkbox').first()
    while (ticks.length < rounds) {
      ticks.push(await timeUntil(row, `${picker} [aria-checked="true"]`))
      await row.tap()
    }
    return [
      {
        figure: 'the tab of 2,000 friends, tap to rows',
        value: milliseconds(median(openings)),
        goal: 'at most 200 ms',
      },
      {
        figure: 'scrolling it by 30 units a frame',
        value: `${Math.round(frames)} frames/s`,
        goal: '60 frames/s',
      },
      {
        figure: 'a picker of 2,000, tap to rows',
        value: milliseconds(pickerOpening),
        goal: 'at most 200 ms',
      },
      { figure: 'a tick in it', value: milliseconds(median(ticks)), goal: 'at most 50 ms' },
    ]
  })
}

function framesPerSecond(page: Page): Promise<number> {
  return page.getByRole('heading', { name: 'A', exact: true }).evaluate(async letter => {
    let scroller = letter.parentElement!
    while (getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement!
    const frames = 180
    const start = performance.now()
    for (let frame = 0; frame < frames; frame++) {
      scroller.scrollTop += 30
      await new Promise(requestAnimationFrame)
    }
    const seconds = (performance.now() - start) / 1000
    scroller.scrollTop = 0
    return frames / seconds
  })
}
