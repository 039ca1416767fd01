import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Camera } from './camera'
import { extensionOf } from './file_type'
import { pictureSize } from '../../../utils/screen_picture'
import { withVideo } from './videos'

let camera: Camera
let streams: MediaStream[]
const liveTracks = () =>
  streams.flatMap(stream => stream.getTracks()).filter(track => track.readyState === 'live')

beforeEach(() => {
  camera = new Camera(document.body)
  streams = []
  const { mediaDevices } = navigator
  const ask = mediaDevices.getUserMedia.bind(mediaDevices)
  vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async wishes => {
    const stream = await ask(wishes)
    streams.push(stream)
    return stream
  })
})
afterEach(() => {
  camera.remove()
  vi.restoreAllMocks()
})

test('a device with another lens and no torch still takes a photo, as a large JPEG', async () => {
  expect(await camera.open('back')).toBe(true)
  await camera.setTorch(true)
  const photo = await camera.takePhoto()
  expect([await extensionOf(photo), await pictureSize(photo)]).toEqual(['jpg', { width: 1920, height: 1080 }])
})

test('a clip knows how long it is', async () => {
  await camera.open('back', { withSound: true })
  await camera.startRecording()
  const shown = document.querySelector('video')!
  const end = shown.currentTime + 1
  await expect.poll(() => shown.currentTime).toBeGreaterThan(end)
  const duration = await withVideo(await camera.stopRecording(), async video => video.duration)
  expect(duration).toBeGreaterThan(0.3)
  expect(duration).toBeLessThan(30)
})

test('no camera stays open: not the last lens, and not one that arrives too late', async () => {
  expect(await Promise.all([camera.open('back'), camera.open('front')])).toEqual([false, true])
  expect(liveTracks()).toHaveLength(1)
  const late = camera.open('back', { withSound: true })
  camera.remove()
  expect([await late, streams.length, liveTracks()]).toEqual([false, 3, []])
})
