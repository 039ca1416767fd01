import { render } from 'preact'
import { expect, test, vi } from 'vitest'
import { longPress, useLongPress } from './use_long_press'

test.each(['pointerdown', 'contextmenu'])('of two that can be held, only the inner one hears a %s', type => {
  const held: string[] = []
  const Nested = () => (
    <div {...useLongPress(() => held.push('outer'))}>
      <p {...useLongPress(() => held.push('inner'))}>
        <b {...useLongPress()} />
      </p>
    </div>
  )
  const root = document.createElement('div')
  render(<Nested />, root)
  vi.useFakeTimers()
  root.querySelector('b')!.dispatchEvent(new PointerEvent(type, { bubbles: true }))
  vi.runAllTimers()
  vi.useRealTimers()
  expect(held).toEqual(['inner'])
})

test('a key opens the menu each time', () => {
  let opened = 0
  const Held = () => <button {...useLongPress(() => opened++)} />
  const root = document.createElement('div')
  render(<Held />, root)
  for (let press = 0; press < 2; press++)
    root.firstElementChild!.dispatchEvent(new PointerEvent('contextmenu', { bubbles: true, button: -1 }))
  expect(opened).toBe(2)
})

test('what goes while it is held opens nothing', async () => {
  let opened = 0
  const Held = () => <button {...useLongPress(() => opened++)} />
  const root = document.createElement('div')
  render(<Held />, root)
  await new Promise(requestAnimationFrame)
  await new Promise(resolve => setTimeout(resolve, 50))
  root.firstElementChild!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  render(null, root)
  await new Promise(resolve => setTimeout(resolve, longPress + 100))
  expect(opened).toBe(0)
})
