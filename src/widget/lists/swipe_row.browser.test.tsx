import { render } from 'preact'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { SwipeRow } from './swipe_row'

const root = document.body.appendChild(document.createElement('div'))
let done: string[]

beforeEach(() => {
  done = []
  const rows = ['甲', '乙'].map(name => (
    <SwipeRow
      label={name}
      paneWidth={100}
      actions={[{ text: '删除', onTap: () => done.push(`删除${name}`) }]}
    >
      <button style="display: block; width: 100%; height: 60px" onClick={() => done.push(name)}>
        {name}
      </button>
    </SwipeRow>
  ))
  render(<div style="width: 300px">{rows}</div>, root)
})
afterEach(() => render(null, root))

const row = (name: string) => page.getByRole('group', { name })
const slides = () =>
  ['甲', '乙'].map(name => Number(getComputedStyle(row(name).element()).getPropertyValue('--slide')))
const tap = (name: string) => row(name).click({ position: { x: 50, y: 30 } })
const drag = (name: string, from: number, to: number) =>
  row(name).dropTo(row(name), { sourcePosition: { x: from, y: 30 }, targetPosition: { x: to, y: 30 } })

test('one row is open at a time, and neither a swipe nor the tap that closes it is a tap on a row', async () => {
  await drag('甲', 250, 150)
  await expect.poll(slides).toEqual([1, 0])
  await drag('乙', 250, 150)
  await expect.poll(slides).toEqual([0, 1])
  await tap('甲')
  await expect.poll(slides).toEqual([0, 0])
  await drag('乙', 250, 150)
  await tap('乙')
  await expect.poll(slides).toEqual([0, 0])
  expect(done).toEqual([])
  await tap('乙')
  expect(done).toEqual(['乙'])
})

test('the actions are reached without a swipe, and close the row', async () => {
  await row('甲').click({ button: 'right' })
  await expect.poll(slides).toEqual([1, 0])
  await row('甲').getByText('删除').click()
  await expect.poll(slides).toEqual([0, 0])
  row('乙').getByText('乙').element().focus()
  await userEvent.tab()
  await expect.poll(slides).toEqual([0, 1])
  await userEvent.keyboard('{Enter}')
  expect(done).toEqual(['删除甲', '删除乙'])
})
