import { render } from 'preact'
import { expect, onTestFinished, test } from 'vitest'
import '../styles.css'
import { HollowRow, HollowRows } from './hollow_rows'

test.each([false, true])(
  'rows far from the view are empty and keep their places; near it they are drawn again (alive: %s)',
  async staysAlive => {
    const scroller = document.body.appendChild(document.createElement('div'))
    scroller.style.cssText = 'height: 100px; overflow-y: auto'
    onTestFinished(() => {
      render(null, scroller)
      scroller.remove()
    })
    const rows = new HollowRows({ scroller })
    const heights = Array.from({ length: 30 }, (_, index) => 100 + index)
    const row = (height: number) => (
      <HollowRow key={height} rows={rows} staysAlive={staysAlive}>
        <div style={{ height: `${height}px` }}>{height}</div>
      </HollowRow>
    )
    render(heights.map(row), scroller)
    const drawn = () => [...scroller.children].flatMap(row => (row as HTMLElement).innerText || [])
    const { scrollHeight } = scroller

    await expect.poll(drawn).toEqual(['100', '101', '102'])
    scroller.scrollTop = scrollHeight
    await expect.poll(drawn).toEqual(['128', '129'])
    expect(scroller.scrollHeight).toBe(scrollHeight)
    expect(scroller.textContent!.includes('105')).toBe(staysAlive)
  },
)
