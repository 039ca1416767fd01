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

/** From a click to the end of the first frame that has such an element. */
export async function timeUntil(target: Locator, selector: string): Promise<number> {
  await target.tap({ trial: true })
  return target.evaluate(async (element: HTMLElement, wanted) => {
    const start = performance.now()
    element.click()
    do {
      if (performance.now() - start > 20_000) throw new Error(`Nothing came of ${wanted}`)
      await new Promise(requestAnimationFrame)
    } while (!document.querySelector(`:is(${wanted}):not([inert] *)`))
    await new Promise(resolve => setTimeout(resolve))
    return performance.now() - start
  }, selector)
}
