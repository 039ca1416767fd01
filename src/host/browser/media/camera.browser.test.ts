import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Camera } from './camera'
import { extensionOf } from './file_type'
import { pictureSize } from '../../../utils/screen_picture'
import { measureVideo, withVideo } from './videos'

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

async function film() {
  await camera.startRecording()
  const shown = document.querySelector('video')!
  const end = shown.currentTime + 1
  await expect.poll(() => shown.currentTime).toBeGreaterThan(end)
  return camera.stopRecording()
}

test('a device with another lens and no torch still takes a photo, as a large JPEG', async () => {
  expect(await camera.open('back')).toBe(true)
  await camera.setTorch(true)
  const photo = await camera.takePhoto()
  expect([await extensionOf(photo), await pictureSize(photo)]).toEqual(['jpg', { width: 1920, height: 1080 }])
})

test('a clip knows how long it is', async () => {
  await camera.open('back', { withSound: true })
  const duration = await withVideo(await film(), async video => video.duration)
  expect(duration).toBeGreaterThan(0.3)
  expect(duration).toBeLessThan(30)
})

test('what is taken with the phone held sideways lies the right way, in a photo as in a clip', async () => {
  await camera.open('back')
  // On its left edge: what this camera, which looks at its user, sees at the left is above.
  dispatchEvent(new DeviceOrientationEvent('deviceorientation', { beta: 0, gamma: -90 }))
  const seen = new OffscreenCanvas(200, 100)
  const context = seen.getContext('2d')!
  context.fillStyle = '#00f'
  context.fillRect(0, 0, 100, 100)
  vi.spyOn(camera, 'frame').mockResolvedValue(await createImageBitmap(seen))
  context.drawImage(await createImageBitmap(await camera.takePhoto()), 0, 0)
  const blueAt = (y: number) => context.getImageData(50, y, 1, 1).data[2]! > 200
  expect([10, 90].map(blueAt)).toEqual([true, true])

  expect(await measureVideo(await film())).toMatchObject({ width: 1080, height: 1920 })
})

test('a phone whose encoder refuses the size films in the next type', async () => {
  const types: string[] = []
  vi.spyOn(MediaRecorder.prototype, 'start').mockImplementationOnce(function (this: MediaRecorder) {
    types.push(this.mimeType)
    this.dispatchEvent(new Event('error'))
  })
  await camera.open('back')
  const clip = await film()
  expect((await measureVideo(clip)).width).toBe(1920)
  expect(types).not.toContain(clip.type)
})

test('no camera stays open: not the last lens, and not one that arrives too late', async () => {
  expect(await Promise.all([camera.open('back'), camera.open('front')])).toEqual([false, true])
  expect(liveTracks()).toHaveLength(1)
  const late = camera.open('back', { withSound: true })
  camera.remove()
  expect([await late, streams.length, liveTracks()]).toEqual([false, 3, []])
})
