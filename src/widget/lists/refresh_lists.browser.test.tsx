import { render } from 'preact'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone, type Phone } from '../../channel/phone'
import { until } from '../../testing/waiting'
import { RefreshController } from './refresh_frame'
import { RefreshControl } from './refresh_lists'
import { RefreshState } from './refresh_state'
import '../styles.css'

let setOnline: (isOnline: boolean) => void
const connectivity: Phone['connectivity'] = {
  isOnline: () => true,
  listen(report) {
    setOnline = report
    report(true)
    return () => {}
  },
}
installPhone({ connectivity } as Phone)

let controller: RefreshController
let refreshes: number
let loads: number
/** Ends the refresh under way. */
let finish = () => {}

const draw = (rows: number, props: { noMoreData?: boolean; refreshState?: RefreshState } = {}) =>
  render(
    <RefreshControl
      appBar={<b>动态</b>}
      controller={controller}
      isLoading={false}
      noMoreData={false}
      onRefresh={() => {
        refreshes++
        return new Promise<void>(resolve => (finish = resolve))
      }}
      onLoading={async () => {
        loads++
      }}
      {...props}
    >
      <div style={{ height: `${rows * 100}px` }}>rows</div>
    </RefreshControl>,
    document.getElementById('app')!,
  )

const list = () => controller.scroller!
const pull = () => list().dataset.pull ?? 'none'

beforeEach(async () => {
  document.body.innerHTML = '<div id="app"></div>'
  refreshes = 0
  loads = 0
  controller = new RefreshController()
  draw(50)
  await until(() => pull() === 'refreshing')
  finish()
  await until(() => pull() === 'none')
})

function touch(type: string, y: number) {
  const finger = new Touch({ identifier: 1, target: list(), clientX: 100, clientY: y })
  const touches = type === 'touchend' ? [] : [finger]
  list().dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
}

/** Moves the finger down by so many pixels in so many steps, then back up. */
function drag(down: number, { up = 0, steps = down } = {}) {
  touch('touchstart', 100)
  for (let step = 1; step <= steps; step++) touch('touchmove', 100 + (down * step) / steps)
  if (up) touch('touchmove', 100 + down - up)
  touch('touchend', 0)
}

test('only a whole pull loads the list again, and a finger that goes back takes it back', async () => {
  expect(refreshes).toBe(1)
  drag(49)
  expect([pull(), refreshes]).toEqual(['none', 1])
  drag(60, { up: 20 })
  expect([pull(), refreshes]).toEqual(['none', 1])
  drag(60)
  expect([pull(), refreshes]).toEqual(['refreshing', 2])
  // A touch while it loads doesn't ask again.
  drag(60)
  expect(refreshes).toBe(2)
  finish()
  await expect.poll(pull).toBe('none')
})

test('a quick pull is enough, if it goes far', () => {
  drag(80, { steps: 4 })
  expect([pull(), refreshes]).toEqual(['none', 1])
  drag(120, { steps: 4 })
  expect([pull(), refreshes]).toEqual(['refreshing', 2])
})

async function scrollTo(left: number) {
  const scrolled = new Promise(resolve => list().addEventListener('scroll', resolve, { once: true }))
  list().scrollTop = list().scrollHeight - list().clientHeight - left
  await scrolled
}

test('more is loaded near the end, unless there is none', async () => {
  await scrollTo(400)
  expect(loads).toBe(0)
  await scrollTo(150)
  expect(loads).toBeGreaterThan(0)
  loads = 0
  draw(50, { noMoreData: true })
  expect(list().textContent).toContain('—  End  —')
  await scrollTo(100)
  expect(loads).toBe(0)
})

test('a page that didn’t come is asked for by a tap, by scrolling now and then, and when the connection returns', async () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(10_000)
  onTestFinished(() => clock.mockRestore())
  draw(50, { refreshState: RefreshState.Network })
  await scrollTo(100)
  await scrollTo(50)
  expect(loads).toBe(1)
  clock.mockReturnValue(11_000)
  await scrollTo(100)
  expect(loads).toBe(2)

  const notice = [...list().querySelectorAll('button')].at(-1)!
  expect(notice.textContent).toBe('似乎与网络断开了')
  notice.click()
  expect(loads).toBe(3)
  setOnline(false)
  setOnline(true)
  expect(loads).toBe(4)
  // Who reads further up is left alone.
  await scrollTo(1000)
  setOnline(true)
  expect(loads).toBe(4)
})

test('a list may leave while it loads', async () => {
  drag(60)
  render(null, document.getElementById('app')!)
  const uncaught = vi.fn<() => void>()
  addEventListener('unhandledrejection', uncaught)
  finish()
  await new Promise(resolve => setTimeout(resolve, 10))
  expect(uncaught).not.toHaveBeenCalled()
})
