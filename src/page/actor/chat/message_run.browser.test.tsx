import { render } from 'preact'
import { expect, onTestFinished, test } from 'vitest'
import '../../../widget/styles.css'
import { HollowRows } from '../../../widget/lists/hollow_rows'
import { MessageRun } from './message_run'

test('messages far from the view leave the layout but stay alive; the last run and what has the focus stay drawn', async () => {
  const scroller = document.body.appendChild(document.createElement('div'))
  scroller.style.cssText = 'height: 100px; overflow-y: auto'
  onTestFinished(() => {
    render(null, scroller)
    scroller.remove()
  })
  const rows = new HollowRows({ scroller })
  const draw = (count: number) =>
    render(
      Array.from({ length: count }, (_, index) => (
        <MessageRun key={index} rows={rows} isLast={index === count - 1}>
          <button style={{ display: 'block', height: `${200 + index}px` }}>{index}</button>
        </MessageRun>
      )),
      scroller,
    )
  const drawn = () =>
    [...scroller.querySelectorAll('button')].flatMap((button, index) => (button.offsetHeight ? index : []))
  draw(8)
  const { scrollHeight } = scroller
  const first = scroller.querySelector('button')!

  await expect.poll(drawn).toEqual([0, 1, 7])
  first.focus()
  scroller.scrollTop = 900
  await expect.poll(drawn).toEqual([0, 3, 4, 5, 7])
  expect(scroller.scrollHeight).toBe(scrollHeight)
  draw(9)
  await expect.poll(drawn).toEqual([0, 3, 4, 5, 8])
  expect(scroller.scrollHeight).toBe(scrollHeight + 208)
})
