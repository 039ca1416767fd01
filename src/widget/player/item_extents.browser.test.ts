import { expect, test } from 'vitest'
import { ItemExtents } from './item_extents'
import type { PlayItem } from './play_items'

const items = ['first', 'not drawn', 'a "quoted" key'].map((key): PlayItem => ({
  key,
  type: 'text',
  text: key,
}))

test.each([
  [-5, 0, 0],
  [15, 0, 0.5],
  [25, 2, 0],
  [35, 2, 0.5],
  [99, 2, 1],
])('offset %d is item %d at %d, whichever was current', (offset, index, progress) => {
  const style = 'height: 10px; margin-top: 10px'
  document.body.innerHTML = `<div style="display: flow-root">
    <div data-play-key="first" style="${style}"><div data-play-key="first"></div></div>
    <div data-play-key='a "quoted" key' style="${style}"></div>
  </div>`
  const column = document.body.firstElementChild as HTMLElement
  for (const current of items.keys())
    expect(new ItemExtents({ items, index: current }, column).placeAt(offset)).toEqual({ index, progress })
})
