import { type JSX, render } from 'preact'
import { beforeEach, expect, test } from 'vitest'
import { installPhone } from '../../channel/phone'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { wishesChanged } from '../../manager/files/source_url'
import { drawingTime, pause } from '../../utils/pause'
import { CachedImage } from './cached_image'

/** The pictures whose turn has come. Each takes its lane until the test lets it fail. */
let begun: string[]
let ends: (() => void)[]

beforeEach(() => {
  const phone = new MemoryPhone()
  installPhone(phone)
  begun = []
  ends = []
  phone.methods.set('quorbel/oss signUrl', args => {
    begun.push((args as { objectName: string }).objectName)
    return new Promise(resolve => ends.push(() => resolve('http://127.0.0.1:1/')))
  })
  render(null, document.body)
})

const showAll = (pictures: JSX.Element) =>
  render(<main style={{ position: 'fixed', inset: 0, overflow: 'auto' }}>{pictures}</main>, document.body)

interface PlaceProps {
  name: string
  /** In screens. */
  x?: number
  y?: number
  side?: number
}

const Place = ({ name, x = 0, y = 0, side = 150 }: PlaceProps) => (
  <div style={{ position: 'absolute', left: `${x * innerWidth}px`, top: `${y * innerHeight}px` }}>
    <CachedImage url={name} width={side} height={side} />
  </div>
)

/** Lets one after another fail, and gives the order in which they have begun. */
async function order(count: number) {
  for (let done = 0; done < count; done++) {
    await expect.poll(() => begun.length).toBeGreaterThan(done)
    ends[done]!()
  }
  return begun
}

test('pictures in view are fetched side by side, then the nearest of the others; none far away', async () => {
  showAll(
    <>
      <div inert>
        <Place name="covered" />
      </div>
      <Place name="far below" y={1.9} />
      <Place name="aside" x={1.2} />
      <Place name="below" y={1.2} />
      <div style={{ display: 'none' }}>
        <Place name="in a resting row" />
      </div>
      <Place name="seen" />
      <Place name="seen, too" y={0.5} />
    </>,
  )
  await expect.poll(() => begun).toEqual(['seen', 'seen, too'])
  expect(await order(6)).toEqual(['seen', 'seen, too', 'below', 'far below', 'aside', 'covered'])
})

test('large pictures whose row has come near are fetched one at a time, too', async () => {
  const row = (isNear: boolean) => (
    <div style={{ display: isNear ? 'block' : 'none' }}>
      {[1.2, 1.3, 1.4].map(y => (
        <Place key={y} name={`${y}`} y={y} />
      ))}
    </div>
  )
  showAll(row(false))
  await pause(2 * drawingTime)
  showAll(row(true))
  wishesChanged()
  await expect.poll(() => begun).toEqual(['1.2'])
  await pause(drawingTime)
  expect(begun).toEqual(['1.2'])
  await order(3)
})

test('a picture that is scrolled into view waits for no other', async () => {
  showAll(
    <>
      {[1.5, 2, 5, 6].map(y => (
        <Place key={y} name={`${y}`} y={y} />
      ))}
    </>,
  )
  await expect.poll(() => begun).toEqual(['1.5'])
  document.querySelector('main')!.scrollTop = 5 * innerHeight
  await expect.poll(() => begun).toEqual(['1.5', '5'])
})
