import { button, closed, screen } from '../e2e/steps'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 3

/** The two screens that clean the cache. */
export function measureCache(): Promise<Figure[]> {
  return onSlowPhone({ pictures: 1000 }, async ({ page }) => {
    await button(page, '我').tap()
    await button(page, '设置').tap()
    const arrow = '[aria-label="查看陈晨的缓存"]'
    const openings: number[] = []
    while (openings.length < rounds) {
      if (openings.length) await screen(page, '/cleanCache').getByRole('button', { name: '返回' }).tap()
      await closed(page, '/cleanCache')
      openings.push(await timeUntil(button(page, '清理缓存'), arrow))
    }

    await page.locator(arrow).tap()
    const marks: number[] = []
    while (marks.length < rounds) {
      const marked = `[role="tabpanel"] > * > :nth-child(${marks.length + 1}) [aria-checked="true"]`
      marks.push(await timeUntil(page.getByRole('tabpanel').getByRole('checkbox').nth(marks.length), marked))
    }
    const conversation = screen(page, '/cleanChatCache')
    await conversation.getByRole('checkbox', { name: '全选' }).tap()
    await conversation.getByRole('button', { name: '清理' }).tap()
    const cleaning = await timeUntil(button(page, '确定'), '[role="tabpanel"] > p')
    return [
      {
        figure: 'the cache of 1,000 files, tap to sizes',
        value: milliseconds(median(openings)),
        goal: 'at most 1.5 s',
      },
      { figure: 'a mark among 1,000 pictures', value: milliseconds(median(marks)), goal: 'at most 50 ms' },
      { figure: 'cleaning them all', value: milliseconds(cleaning), goal: 'at most 1 s' },
    ]
  })
}
