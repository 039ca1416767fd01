import { type ComponentChildren, render } from 'preact'
import { expect, onTestFinished, test } from 'vitest'
import '../styles.css'
import { HollowRow, HollowRows } from './hollow_rows'

const heights = Array.from({ length: 30 }, (_, index) => 100 + index)
const frame = () => new Promise(requestAnimationFrame)

/** Draws into a list of which 100 units are seen, and so 150 more on each side are near. */
function useList() {
  const scroller = document.body.appendChild(document.createElement('div'))
  scroller.style.cssText = 'height: 100px; overflow-y: auto'
  onTestFinished(() => {
    render(null, scroller)
    scroller.remove()
  })
  const boxes = () => [...scroller.querySelectorAll<HTMLElement>('[tabindex]')]
  return {
    scroller,
    boxes,
    draw: (rows: ComponentChildren) => render(rows, scroller),
    laidOut: () => boxes().flatMap(({ offsetHeight, textContent }) => (offsetHeight ? textContent : [])),
  }
}

const box = (height: number) => (
  <div tabIndex={0} style={{ height: `${height}px` }}>
    {height}
  </div>
)

test('rows far from the view keep their places and their contents, which are laid out again near it', async () => {
  const { scroller, boxes, draw, laidOut } = useList()
  const rows = new HollowRows()
  const list = (watched: number[]) =>
    heights.map(height => (
      <div key={height} ref={watched.includes(height) ? rows.watch : null}>
        {box(height)}
      </div>
    ))
  draw(list(heights))
  const [all, { scrollHeight }] = [boxes(), scroller]
  await expect.poll(laidOut).toEqual(['100', '101', '102'])
  expect(scroller.scrollHeight).toBe(scrollHeight)

  // What has the focus stays for as long as it has it.
  all[0]!.focus()
  scroller.scrollTop = scrollHeight
  // Where the list has leapt to, the next frame shows the rows.
  await frame()
  expect(laidOut()).toContain('129')
  await expect.poll(laidOut).toEqual(['100', '128', '129'])
  all[29]!.focus()
  await expect.poll(laidOut).toEqual(['128', '129'])
  expect(scroller.scrollHeight).toBe(scrollHeight)
  expect(boxes()).toEqual(all)

  // One that isn't watched any more is laid out wherever it lies.
  draw(list(heights.slice(1)))
  expect(laidOut()).toEqual(['100', '128', '129'])
})

test('a row that has changed far from the view moves nothing in it when it comes near', async () => {
  const { scroller, boxes, draw, laidOut } = useList()
  const rows = new HollowRows()
  draw(
    heights.map(height => (
      <div key={height} ref={rows.watch}>
        {box(height)}
      </div>
    )),
  )
  const place = (index: number) => boxes()[index]!.getBoundingClientRect().top
  scroller.scrollTop = 1500
  await expect.poll(laidOut).not.toContain('111')
  boxes()[11]!.style.height = '300px'
  scroller.scrollTop = 1400
  await frame()
  const before = place(13)
  await expect.poll(laidOut).toContain('111')
  await frame()
  expect(place(13)).toBeCloseTo(before, 0)
})

test('the contents of a `HollowRow` are gone while it is far from the view', async () => {
  const { scroller, boxes, draw } = useList()
  const rows = new HollowRows()
  draw(
    heights.map(height => (
      <HollowRow key={height} rows={rows}>
        {box(height)}
      </HollowRow>
    )),
  )
  const drawn = () => boxes().map(({ textContent }) => textContent)
  const { scrollHeight } = scroller
  await expect.poll(drawn).toEqual(['100', '101', '102'])
  scroller.scrollTop = scrollHeight
  await expect.poll(drawn).toEqual(['128', '129'])
  expect(scroller.scrollHeight).toBe(scrollHeight)
})
