import { beforeEach, expect, test, vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { OSSPlugin } from '../channel/oss_plugin'
import { eventBus } from '../eventbus/event_bus'
import { HttpUrlErrorEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import { PlayerViewController } from './player_view'

let phone: MemoryPhone
let updates: number
let controller: PlayerViewController

beforeEach(() => {
  phone = new MemoryPhone()
  installPhone(phone)
  updates = 0
  controller = new PlayerViewController(
    () => {},
    () => updates++,
  )
  controller.onPlatformCreated(7)
})

const tell = (id: number, eventType: string, more = {}) =>
  phone.emit(`quorbel/player_view_event_${id}`, { eventType, ...more })
const info = (currentPosition: number, playbackState = 3) => ({
  data: {
    isPlaying: true,
    isVolumeOff: false,
    playbackState,
    isBuffering: true,
    currentPosition,
    duration: 9_000_000,
  },
})

test('the end of a video is told once, and what an old player still says is not about the next video', () => {
  expect(controller.currentPosition).toBe(1)
  tell(7, 'playEnd')
  tell(7, 'playEnd')
  expect([updates, controller.hasEnded]).toEqual([1, true])
  tell(7, 'info', info(5))
  expect([updates, controller.hasEnded, controller.currentPosition]).toEqual([2, false, 5])

  controller.onPlatformDisposed(7)
  controller.reset()
  controller.onPlatformCreated(8)
  tell(7, 'playEnd')
  tell(7, 'info', info(6))
  expect([updates, controller.currentPosition]).toEqual([2, 0])
  // It leaves after its successor has come.
  controller.onPlatformDisposed(7)
  expect(controller.isViewCreated).toBe(true)
})

test('a bad address is told with its reason and key, a good one is not', async () => {
  const heard: unknown[] = []
  const cancel = eventBus.on(HttpUrlErrorEvent, ({ response, url }) => heard.push([response.code, url]))
  vi.stubGlobal('fetch', async (url: string) =>
    url.includes('good')
      ? new Response('video')
      : new Response('', { status: 403, headers: { server: 'AliyunOSS' } }),
  )
  vi.spyOn(OSSPlugin, 'isGrantOld').mockReturnValue(false)
  tell(7, 'playUrlError', { url: 'http://storage/d/good.mp4?sig=1' })
  tell(7, 'playUrlError', { url: 'http://storage/d/old%20one.mp4?sig=1' })
  await expect.poll(() => heard).toEqual([[1003, 'd/old one.mp4']])
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  cancel()
})
