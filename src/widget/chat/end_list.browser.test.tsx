import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toUnits } from '../screen'
import '../styles.css'
import { EndList, type EndListHandle } from './end_list'

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index)

let place: HTMLElement
let list: EndListHandle
const onTop = vi.fn<() => void>()

beforeEach(() => {
  place = document.body.appendChild(document.createElement('div'))
  place.style.cssText = 'display: flex; flex-direction: column; height: 600px'
  list = {}
  onTop.mockClear()
})
afterEach(() => {
  render(null, place)
  place.remove()
})

const show = (rows: number[]) =>
  render(
    <EndList label="对话" handle={list} onTop={onTop}>
      {rows.map(id => (
        <p key={id} id={`row${id}`} style={{ height: `${40 + (id % 7) * 13}px` }} />
      ))}
    </EndList>,
    place,
  )

const scroller = () => place.firstElementChild!
const frames = async (count: number) => {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
}

test('the top is reached on a phone of any height', async () => {
  show(range(0, 30))
  const missed = []
  for (const height of range(560, 585)) {
    place.style.height = `${toUnits(height)}px`
    scroller().scrollTop = 0
    await frames(2)
    onTop.mockClear()
    scroller().scrollTop = -10_000
    await frames(2)
    if (!onTop.mock.calls.length) missed.push(height)
  }
  expect(missed).toEqual([])
})

const element = (row: number) => document.getElementById(`row${row}`)!
const edgeOf = (row: number) => toUnits(element(row).getBoundingClientRect().top)

test.each([
  ['follows at its end', 0, true],
  ['follows a hair from its end', -1, true],
  ['stands still for who reads further up', -300, false],
  ['stands still for who reads at its top', -10_000, false],
])('a list whose last rows come and grow %s', async (_, offset, follows) => {
  show(range(20, 50))
  scroller().scrollTop = offset
  await frames(2)
  const top = edgeOf(30)
  element(49).style.height = '300px'
  await frames(2)
  show(range(10, 52))
  await frames(2)
  expect([scroller().scrollTop > -2, Math.abs(edgeOf(30) - top) < 2]).toEqual([follows, !follows])
})

test('the way to the end leads there though rows grow meanwhile', async () => {
  show(range(0, 30))
  scroller().scrollTop = -500
  await frames(2)
  list.scrollToEnd!()
  show(range(0, 31))
  await frames(5)
  element(30).style.height = '300px'
  await expect.poll(() => scroller().scrollTop).toBe(0)
})

test('a list that goes while it scrolls asks for nothing more', async () => {
  show(range(0, 30))
  await frames(2)
  onTop.mockClear()
  scroller().scrollTop = -10_000
  render(null, place)
  await frames(3)
  expect(onTop).not.toHaveBeenCalled()
})
