import { type ComponentChildren, render } from 'preact'
import { act } from 'preact/test-utils'
import { afterEach, expect, test } from 'vitest'
import { toUnits } from '../screen'
import { VirtualGrid, VirtualRows } from './virtual_lists'
import '../styles.css'

const headHeight = 1000
const numbers = (length: number) => Array.from({ length }, (_, index) => index)
const cell = (item: number) => <p style="height: 100%">{item}</p>
const scroller = () => document.querySelector('main')!
const drawn = () => [...document.querySelectorAll('p')]

const draw = (list: ComponentChildren) =>
  render(
    <main style="width: 300px; height: 400px; overflow-y: auto; scrollbar-width: none">
      <div style={{ height: `${headHeight}px` }} />
      {list}
    </main>,
    document.body,
  )

/** How far below the scroller's upper edge an item is drawn. */
function topOf(item: number) {
  const top = drawn()
    .find(element => element.textContent === String(item))
    ?.getBoundingClientRect().top
  return top === undefined ? NaN : toUnits(top - scroller().getBoundingClientRect().top)
}

afterEach(() => render(null, document.body))

test('of 2,000 rows only those near the view are drawn, each at its own place', async () => {
  const rows = (length: number) => (
    <VirtualRows items={numbers(length)} keyOf={String} rowHeight={item => (item % 2 ? 60 : 40)}>
      {cell}
    </VirtualRows>
  )
  draw(rows(2000))
  expect(scroller().scrollHeight).toBeCloseTo(headHeight + 100_000, -1)
  scroller().scrollTop = headHeight + 50_000
  await expect.poll(() => topOf(1000)).toBeCloseTo(0, -1)
  expect(topOf(1007)).toBeCloseTo(340, -1)
  expect(drawn().length).toBeLessThan(30)

  // The list shrinks under the view.
  draw(rows(10))
  await expect.poll(() => topOf(9)).toBeCloseTo(340, -1)
})

test('new rows are drawn at once where they are seen, and beyond the view a moment later', async () => {
  const show = (items: number[]) =>
    draw(
      <VirtualRows items={items} keyOf={String} rowHeight={50}>
        {cell}
      </VirtualRows>,
    )
  const shown = () => drawn().map(({ textContent }) => Number(textContent))
  show(numbers(100))
  scroller().scrollTop = headHeight
  await expect.poll(shown).toContain(13)

  await act(() => show(numbers(200).slice(100)))
  expect(shown()).toContain(107)
  expect(shown()).not.toContain(113)
  await expect.poll(shown).toContain(113)

  // What was there stays when another comes in above it.
  await act(() => show(numbers(200).slice(99)))
  expect(shown()).toEqual(expect.arrayContaining([99, 112]))
})

test('a grid of squares draws whole rows near the view, and its last row in part', async () => {
  draw(
    <VirtualGrid items={numbers(1000)} keyOf={String} columns={3} gap={15}>
      {cell}
    </VirtualGrid>,
  )
  await expect.poll(() => scroller().scrollHeight).toBeCloseTo(headHeight + 334 * 105 - 15, -1)
  scroller().scrollTop = scroller().scrollHeight
  await expect.poll(() => topOf(999)).toBeCloseTo(310, -1)
  expect(topOf(996)).toBe(topOf(998))
  expect(drawn().length).toBeLessThan(40)
})

test('a page that arrives at the end of a list moves nothing: its footer makes room', async () => {
  const list = (length: number) => (
    <>
      <VirtualRows items={numbers(length)} keyOf={String} rowHeight={60}>
        {cell}
      </VirtualRows>
      <footer style="height: 90px">加载中</footer>
    </>
  )
  draw(list(20))
  scroller().scrollTop = scroller().scrollHeight
  await expect.poll(() => topOf(19)).toBeCloseTo(250, -1)
  const { scrollTop } = scroller()
  draw(list(40))
  await expect.poll(() => topOf(20)).toBeCloseTo(310, -1)
  expect(scroller().scrollTop).toBe(scrollTop)
})
