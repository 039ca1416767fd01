import { button, screen } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const openings = 7

/** A profile that the phone has stored, opened from a collected card while the server stays silent. */
export async function measureProfile(): Promise<Figure[]> {
  const times = await onSlowPhone({}, async ({ page, server }) => {
    await server.reply({ path: '/friend/get_user_profile', never: true, times: openings })
    await button(page, '我').tap()
    await button(page, '收藏夹').tap()
    const card = page.getByRole('button', { name: '用户名片' })
    const taken: number[] = []
    while (taken.length < openings) {
      await card.tap({ trial: true })
      taken.push(await card.evaluate(timeToProfile))
      await page.goBack()
      await screen(page, '/user_profile').waitFor({ state: 'detached' })
    }
    return taken
  })
  return [{ figure: 'opening a stored profile', value: milliseconds(median(times)), goal: 'at most 100 ms' }]
}

/** In the app: from the tap to the end of the frame that shows the action, which only the store can name. */
async function timeToProfile(card: HTMLElement): Promise<number> {
  const start = performance.now()
  card.click()
  do await new Promise(requestAnimationFrame)
  while (!document.querySelector('[data-route="/user_profile"]')?.textContent.includes('发消息'))
  await new Promise(done => setTimeout(done))
  return performance.now() - start
}
