import type { Page } from 'playwright-core'

export interface Wait {
  milliseconds: number
  /** Of the pictures that came into view. */
  bytes: number
}

declare global {
  /** What the user sees of the app, for measurements. */
  var view: { begin(): void; isComplete(text: string): boolean; newBytes(): Promise<number> }
}

/** From an act until new pictures are in view, all of them drawn, beside a text that tells them from other ones. */
export async function timeToComplete(page: Page, act: () => Promise<unknown>, text: string): Promise<Wait> {
  await page.evaluate(() => view.begin())
  const start = performance.now()
  await act()
  await page.waitForFunction(wanted => view.isComplete(wanted), text, { timeout: 120_000 })
  const milliseconds = performance.now() - start
  return { milliseconds, bytes: await page.evaluate(() => view.newBytes()) }
}

/** Runs in the app, before it starts. */
export function watchView() {
  /** In pixels: nobody waits for what only peeks in from an edge. */
  const peeking = 40
  const isSeen = (element: Element) => {
    if (element.closest('[inert]') || !element.checkVisibility({ visibilityProperty: true })) return false
    const { left, top, right, bottom, width, height } = element.getBoundingClientRect()
    return (
      Math.min(right, innerWidth) - Math.max(left, 0) >= Math.min(width, peeking) &&
      Math.min(bottom, innerHeight) - Math.max(top, 0) >= Math.min(height, peeking)
    )
  }
  const pictures = () => [...document.querySelectorAll<HTMLElement>('[data-loading]')].filter(isSeen)
  const addresses = () => pictures().flatMap(picture => picture.querySelector('img')?.src ?? [])
  const hasText = (text: string) => {
    const texts = document.evaluate(`//*[text()[contains(., "${text}")]]`, document, null, 7)
    return Array.from({ length: texts.snapshotLength }, (_, at) => texts.snapshotItem(at)).some(
      found => found instanceof Element && isSeen(found),
    )
  }
  let before: string[] = []
  const newAddresses = () => [...new Set(addresses())].filter(address => !before.includes(address))
  globalThis.view = {
    begin: () => void (before = addresses()),
    isComplete: text =>
      hasText(text) &&
      newAddresses().length > 0 &&
      pictures().every(
        picture => picture.dataset.loading === 'false' && (picture.querySelector('img')?.complete ?? true),
      ),
    async newBytes() {
      const sizes = newAddresses().map(async address => (await (await fetch(address)).blob()).size)
      return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
    },
  }
}
