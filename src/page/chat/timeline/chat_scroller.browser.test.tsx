import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toUnits } from '../../../widget/screen'
import '../../../widget/styles.css'
import { ChatScroller, type ListControl } from './chat_scroller'

const height = 600
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index)

let place: HTMLElement
let list: ListControl<{ id: number }>
let kept: number | undefined
const onNearTop = vi.fn<() => void>()

beforeEach(() => {
  place = document.body.appendChild(document.createElement('div'))
  place.style.cssText = `display: flex; flex-direction: column; height: ${height}px`
  kept = undefined
  onNearTop.mockClear()
})
afterEach(() => {
  render(null, place)
  place.remove()
})

/** Rows of many heights, each called by its number. */
const show = (rows: number[]) =>
  render(
    <ChatScroller
      label="消息"
      attach={control => (list = control ?? list)}
      rows={rows.map(id => ({ id }))}
      keyOf={({ id }) => id}
      drawRow={({ id }) => <p id={`row${id}`} style={{ height: `${40 + (id % 7) * 13}px` }} />}
      isKept={({ id }) => id === kept}
      onNearTop={onNearTop}
    />,
    place,
  )

const scroller = () => place.firstElementChild!
const element = (row: number) => document.getElementById(`row${row}`)
const edgeOf = (row: number, edge: 'top' | 'bottom' = 'top') =>
  toUnits(element(row)!.getBoundingClientRect()[edge] - place.getBoundingClientRect().top)
const drawnCount = () => place.querySelectorAll('p').length
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
}
const expectNear = (actual: number, expected: number) => expect(Math.abs(actual - expected)).toBeLessThan(2)

test('a long list opens at its end with few rows drawn, a short one stands at the top and asks for more', async () => {
  show(range(0, 10_000))
  expectNear(edgeOf(9999, 'bottom'), height)
  await frames(20)
  expect([drawnCount() < 50, list.isAtEnd, onNearTop.mock.calls.length]).toEqual([true, true, 0])

  show([1, 2])
  expectNear(edgeOf(1), 0)
  await expect.poll(() => onNearTop.mock.calls.length).toBeGreaterThan(0)
})

test.each([
  ['at the end', 0],
  ['further up', -300],
])('rows that come and go out of sight move nothing %s', async (_, offset) => {
  show(range(100, 130))
  await frames(10)
  scroller().scrollTop = offset
  await frames(2)
  const row = (await list.topRow())!.id
  const top = edgeOf(row)
  for (const rows of [range(50, 130), range(50, 160), range(110, 140)]) {
    show(rows)
    expectNear(edgeOf(row), top)
    await frames(5)
    expectNear(edgeOf(row), top)
  }
  expect(list.isAtEnd).toBe(false)
})

test('scrolling through many rows and back keeps few drawn, and the row that must live on', async () => {
  show(range(0, 1000))
  kept = 999
  const playing = element(999)
  for (const step of [-500, 500]) {
    for (let count = 0; count < 25; count++) {
      scroller().scrollTop += step
      const row = (await list.topRow())!.id
      const top = edgeOf(row)
      await frames(3)
      expectNear(edgeOf(row), top)
      expect(drawnCount()).toBeLessThan(90)
    }
    expect([element(999), list.hasReached({ id: 950 })]).toEqual([playing, step < 0])
  }
})

test('it goes to a far row and back to the end, and a scroll to the end counts as being there', async () => {
  show(range(0, 5000))
  await list.scrollTo({ id: 1234 })
  expectNear(edgeOf(1234), height / 2)
  await list.jumpTo({ id: 3000 })
  expectNear(edgeOf(3000), 0)
  await frames(10)
  expectNear(edgeOf(3000), 0)
  await list.scrollTo({ id: 0 })
  expectNear(edgeOf(0), 0)

  const first = list.scrollToEnd()
  expect(list.isAtEnd).toBe(true)
  await frames(2)
  show(range(0, 5030))
  await Promise.all([first, list.scrollToEnd()])
  expectNear(edgeOf(5029, 'bottom'), height)
})

test('the first frame after a jump has no more rows than the jump drew; the others follow', async () => {
  show(range(0, 5000))
  await list.jumpTo({ id: 3000 })
  const count = drawnCount()
  await frames(1)
  expect(drawnCount()).toBe(count)
  await expect.poll(drawnCount).toBeGreaterThan(count)
})

test('a fling that outruns the drawing moves nothing when the last rows follow', async () => {
  show(range(0, 200))
  await list.jumpTo({ id: 170 })
  expect(element(199)).toBeNull()
  while (!element(199)) {
    scroller().scrollTop = 0
    const row = (await list.topRow())!.id
    const top = edgeOf(row)
    await frames(1)
    expectNear(edgeOf(row), top)
  }
})

test('the user’s own scrolling ends that of the list', async () => {
  show(range(0, 500))
  const going = list.scrollTo({ id: 100 })
  await frames(1)
  scroller().dispatchEvent(new WheelEvent('wheel'))
  const { scrollTop } = scroller()
  await going
  expect([scroller().scrollTop, edgeOf(100) < height / 2]).toEqual([scrollTop, true])
})
