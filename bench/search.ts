import type { Locator } from 'playwright-core'
import { button, openConversation, screen } from '../e2e/steps'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 5
const group = '饭搭子'
/** Only the oldest message has the first, and three in five have the second. */
const [rareKey, commonKey] = ['很久以前', '，']

/** Searching a group of 100,000 messages, from the list of conversations and from its own settings. */
export function measureSearch(): Promise<Figure[]> {
  return onSlowPhone({ messages: 100_000, group }, async ({ page, server, me }) => {
    await button(page, '搜索').tap()
    const everywhere = await timeOfKey(screen(page, '/search'), commonKey, '[aria-label="聊天记录"] button')
    await screen(page, '/search')
      .getByRole('button', { name: /\d{5}条/ })
      .tap()
    const openings: number[] = []
    while (openings.length < rounds) {
      const hit = screen(page, '/keyChats').locator('button:has(time)').last()
      openings.push(await timeUntil(hit, '[data-route="/chatHistory"] article'))
      await page.goBack()
    }
    await page.reload()

    // Only the settings of a group that has ended lead to its search.
    const chatGroupId = await server.group(me.id, group)
    await server.as((await server.person('张三')).id, '/chat_group/dissolution', { chatGroupId })
    await server.delivered(me.id)
    await openConversation(page, group)
    await screen(page, '/chat').getByRole('button', { name: '设置' }).tap()
    await button(page, '查找聊天记录').tap()
    const within = await timeOfKey(screen(page, '/searchChat'), rareKey, 'button time')
    return [
      { figure: 'a key to its rows, 100,000 messages', value: milliseconds(within), goal: 'at most 250 ms' },
      { figure: 'the same in all conversations', value: milliseconds(everywhere), goal: 'at most 400 ms' },
      {
        figure: 'a hit to the history on screen',
        value: milliseconds(median(openings)),
        goal: 'at most 150 ms',
      },
    ]
  })
}

/** From typing into a screen's empty field to the end of the first frame in which it has such an element. */
async function timeOfKey(route: Locator, key: string, selector: string): Promise<number> {
  const times: number[] = []
  while (times.length < rounds) {
    await route.getByRole('searchbox').tap()
    await route.getByRole('searchbox').clear()
    await route.locator(selector).first().waitFor({ state: 'detached' })
    const time = route.evaluate(
      async (element, [text, wanted]) => {
        const start = performance.now()
        const field = element.querySelector('input')!
        field.value = text
        field.dispatchEvent(new Event('input'))
        do await new Promise(requestAnimationFrame)
        while (!element.querySelector(wanted))
        await new Promise(resolve => setTimeout(resolve))
        return performance.now() - start
      },
      [key, selector] as const,
    )
    times.push(await time)
  }
  return median(times)
}
