import { render } from 'preact'
import { expect, onTestFinished, test } from 'vitest'
import '../styles.css'
import { HollowRow, HollowRows } from './hollow_rows'

test('rows far from the view are empty and keep their places; near it they are drawn again', async () => {
  const scroller = document.body.appendChild(document.createElement('div'))
  scroller.style.cssText = 'height: 100px; overflow-y: auto'
  onTestFinished(() => {
    render(null, scroller)
    scroller.remove()
  })
  const rows = new HollowRows({ scroller })
  const heights = Array.from({ length: 30 }, (_, index) => 100 + index)
  const row = (height: number) => (
    <HollowRow key={height} rows={rows}>
      <div style={{ height: `${height}px` }}>{height}</div>
    </HollowRow>
  )
  render(heights.map(row), scroller)
  const drawn = () => [...scroller.children].flatMap(({ textContent }) => textContent || [])
  const { scrollHeight } = scroller

  await expect.poll(drawn).toEqual(['100', '101', '102'])
  scroller.scrollTop = scrollHeight
  await expect.poll(drawn).toEqual(['128', '129'])
  expect(scroller.scrollHeight).toBe(scrollHeight)
})
