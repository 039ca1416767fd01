import type { Locator, Page } from 'playwright-core'

/** Also on a screen that is covered or leaving: for what must be gone altogether. */
export const anyButton = (place: Page | Locator, name: string) =>
  place.getByRole('button', { name, exact: true })

/**
 * One that a finger can reach. A tap would cling to a namesake on a covered screen if that were found first, and
 * refuse to choose while one fades out with its dialog.
 */
export function button(place: Page | Locator, name: string): Locator {
  const named = anyButton(place, name)
  return named.and(named.page().locator(':is(button, input, [role=button]):not([inert] *)'))
}

/** Signs in on the sign-in page with the code that the sandbox always sends. */
export async function signIn(page: Page, account: string, verifyCode = '123456') {
  const agreement = page.getByRole('checkbox')
  if (!(await agreement.isChecked())) await agreement.tap()
  await page.getByLabel('邮箱/手机号').fill(account)
  await page.getByLabel('验证码', { exact: true }).fill(verifyCode)
  await button(page, '登录').tap()
}

/** The home screen's bar. */
export const homeBar = (page: Page) => page.getByRole('navigation')

/** The topmost screen of that route, for what a covered screen shows too. */
export const screen = (page: Page, route: string) => page.locator(`[data-route="${route}"]`).last()

export const closed = (page: Page, route: string) => screen(page, route).waitFor({ state: 'detached' })

/** Closes these screens, one after another, by the arrow in their bar. */
export async function leave(page: Page, ...routes: string[]) {
  for (const route of routes) {
    await button(screen(page, route), '返回').first().tap()
    await closed(page, route)
  }
}

/** Closes a screen by the phone's back button. */
export async function pressBack(page: Page, route: string) {
  await page.goBack()
  await closed(page, route)
}

/** Taps what opens the phone's file chooser, and picks there. */
export async function chooseFiles(opener: Locator, files: Parameters<Page['setInputFiles']>[1]) {
  const [chooser] = await Promise.all([opener.page().waitForEvent('filechooser'), opener.tap()])
  await chooser.setFiles(files)
}

/**
 * Puts a finger on something, once that stands still and is uncovered, and leaves it there: on its middle, or so many
 * pixels from its left edge.
 */
export async function touch(target: Locator, fromLeft?: number) {
  await target.tap({ trial: true })
  const box = (await target.boundingBox())!
  let [x, y] = [box.x + (fromLeft ?? box.width / 2), box.y + box.height / 2]
  const session = await target.page().context().newCDPSession(target.page())
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
  return {
    /** In screen pixels, a step in each frame. */
    async moveBy(right: number, down: number, steps = 10) {
      for (let step = 0; step < steps; step++) {
        x += right / steps
        y += down / steps
        await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y }] })
      }
    },
    async lift() {
      await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
      await session.detach()
    },
  }
}

/** Holds a finger on something until `until` is seen, or for so many milliseconds where the time is what counts. */
export async function hold(target: Locator, until: Locator | number) {
  const finger = await touch(target)
  await (typeof until === 'number' ? target.page().waitForTimeout(until) : until.waitFor())
  await finger.lift()
}

/** Holds the recorder until it has two seconds, however late the microphone opens: less than one would be dropped. */
export async function talk(page: Page) {
  const seconds = page.locator('[aria-label=录音秒数]:not([aria-valuenow="0"], [aria-valuenow="1"])')
  await hold(button(page, '按住说话').last(), seconds)
}

/**
 * Sends from a player, and waits until the card that confirms it has come and gone. The card opens a moment later,
 * perhaps after the message itself is seen, and a tap that it interrupts is lost.
 */
export async function confirmed(page: Page, send: () => Promise<unknown>) {
  const card = '[role=dialog][aria-label=发出的消息]'
  const watch = await page.evaluateHandle(wanted => {
    const seen = { isSeen: false }
    const note = () => (seen.isSeen ||= document.querySelector(wanted) !== null)
    new MutationObserver(note).observe(document, { childList: true, subtree: true })
    return seen
  }, card)
  await send()
  await page.waitForFunction(({ isSeen }) => isSeen, watch, { timeout: 60_000 })
  await page.locator(card).waitFor({ state: 'detached' })
}

/** Drags a finger from the middle of something, by screen pixels, and lets what it has flung come to rest. */
export async function drag(target: Locator, right: number, down: number) {
  const finger = await touch(target)
  await finger.moveBy(right, down)
  await finger.lift()
  // A tap that stops a fling is no click.
  await target.page().evaluate(async () => {
    let stillFrames = 0
    const onScroll = () => (stillFrames = 0)
    addEventListener('scroll', onScroll, true)
    // A list that scrolls by itself never rests.
    const end = performance.now() + 3000
    while (stillFrames++ < 5 && performance.now() < end) await new Promise(requestAnimationFrame)
    removeEventListener('scroll', onScroll, true)
  })
}

/** A row of the 消息 tab by its title, scrolled into view: only the rows near the view are drawn. */
export async function conversationRow(page: Page, title: string): Promise<Locator> {
  const list = page.getByRole('region', { name: '消息与通知' })
  const row = list.getByRole('group', { name: title, exact: true })
  await list.waitFor()
  const deadline = Date.now() + 20_000
  // In one step: the sections above the list may arrive in between, and push the row out of what is drawn.
  const showRow = () =>
    row.evaluateAll(rows => rows.map(one => one.scrollIntoView({ block: 'nearest' })).length)
  while (!(await showRow())) {
    if (Date.now() > deadline) throw new Error(`The list has no conversation with ${title}`)
    await list.evaluate(async element => {
      const scroller = element.closest('main')!
      const before = scroller.scrollTop
      scroller.scrollTop += 400
      if (scroller.scrollTop === before) scroller.scrollTop = 0
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    })
  }
  return row
}

/** Taps a row of the 消息 tab; that of the notifications is "通知". */
export const openConversation = async (page: Page, title: string) =>
  (await conversationRow(page, title)).tap()
