import type { Locator, Page } from 'playwright-core'

export interface Figure {
  figure: string
  value: string
  goal: string
}

/** Slows a page down to a cheap phone, for as long as it's open. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

export const milliseconds = (value: number) => `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`

export function median(values: number[]): number {
  const sorted = [...values].sort((one, other) => one - other)
  return sorted[Math.floor(sorted.length / 2)]!
}

interface NextPage {
  /** Of the request for a page. */
  path: string
  /** How many screens before its end the list rests first, without asking for the page. */
  screensLeft: number
}

/** Scrolls to a list's end: from the reply to the end of the frame that has the new rows. */
export const timeNextPage = (list: Locator, nextPage: NextPage): Promise<number> =>
  list.evaluate(async (rows, { path, screensLeft }) => {
    let scroller = rows
    while (!/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement!
    const before = rows.childElementCount
    // The rows at the end stand before the page is asked for, as for somebody who reads on.
    for (let step = 0; step < 3; step++) {
      scroller.scrollTop = scroller.scrollHeight - screensLeft * scroller.clientHeight
      await new Promise(resolve => setTimeout(resolve, 500))
    }
    performance.clearResourceTimings()
    scroller.scrollTop = scroller.scrollHeight
    do await new Promise(requestAnimationFrame)
    while (rows.childElementCount === before)
    await new Promise(resolve => setTimeout(resolve))
    const [reply] = performance.getEntriesByName(location.origin + path) as PerformanceResourceTiming[]
    return performance.now() - reply!.responseEnd
  }, nextPage)

/** From a click to the end of the first frame that has such an element. */
export async function timeUntil(target: Locator, selector: string): Promise<number> {
  await target.tap({ trial: true })
  return target.evaluate(async (element: HTMLElement, wanted) => {
    // Looking in every frame would make the page work out frames that it otherwise leaves to the compositor.
    const shown = new Promise<void>((resolve, reject) => {
      const changes = new MutationObserver(() => {
        if (!document.querySelector(`:is(${wanted}):not([inert] *)`)) return
        changes.disconnect()
        resolve()
      })
      changes.observe(document.body, { subtree: true, childList: true, attributes: true })
      setTimeout(() => reject(new Error(`Nothing came of ${wanted}`)), 20_000)
    })
    const start = performance.now()
    element.click()
    await shown
    await new Promise(requestAnimationFrame)
    await new Promise(resolve => setTimeout(resolve))
    return performance.now() - start
  }, selector)
}
