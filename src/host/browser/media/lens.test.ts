import { beforeEach, expect, test, vi } from 'vitest'
import { openLens } from './lens'

interface Device {
  focusMode?: string[]
  isBroken?: boolean
}

const wide = { focusMode: ['manual'] }
const main = { focusMode: ['manual', 'single-shot', 'continuous'] }

/** What has been opened, in order, and what is still open. */
let opened: string[]
let live: Set<string>

/** A phone whose browser takes the first for the back camera, unless it is asked for another. */
function phoneWith(devices: Record<string, Device>) {
  const getUserMedia = async ({ video }: { video: { deviceId?: string | { exact: string } } }) => {
    const wish = video.deviceId
    const id = (typeof wish === 'object' ? wish.exact : wish) ?? Object.keys(devices)[0]!
    opened.push(id)
    const { isBroken, ...capabilities } = devices[id]!
    if (isBroken) throw new Error('Not readable')
    expect([...live]).toEqual([])
    live.add(id)
    const track = {
      getSettings: () => ({ deviceId: id }),
      getCapabilities: () => capabilities,
      stop: () => live.delete(id),
    }
    return { getTracks: () => [track], getVideoTracks: () => [track] }
  }
  const enumerateDevices = async () =>
    ['front', ...Object.keys(devices)].map((deviceId, index) => ({
      kind: 'videoinput',
      deviceId,
      label: `camera2 ${index}, facing ${deviceId === 'front' ? 'front' : 'back'}`,
    }))
  vi.stubGlobal('navigator', { userAgent: 'Android', mediaDevices: { getUserMedia, enumerateDevices } })
}

const open = () => openLens('back', { withSound: false, isWanted: () => true })

beforeEach(() => {
  ;[opened, live] = [[], new Set()]
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  })
})

test.each([
  ['the browser’s own, if that can focus', { main, wide }, 'main', 1],
  ['the one that can', { wide, depth: { isBroken: true }, main }, 'main', 4],
  ['the browser’s own, if none can', { wide, macro: {} }, 'wide', 3],
  ['the only one', { wide }, 'wide', 1],
])(
  'of the cameras on the back is opened %s, which is known from then on',
  async (_, devices, id, openings) => {
    phoneWith(devices)
    await open()
    expect([[...live], opened.length]).toEqual([[id], openings])
    live.clear()
    opened = []
    await open()
    expect(opened).toEqual([id])
  },
)

test('a camera that is closed while the others are tried doesn’t come back', async () => {
  phoneWith({ wide, main })
  await openLens('back', { withSound: false, isWanted: () => false })
  expect([...live]).toEqual([])
})
