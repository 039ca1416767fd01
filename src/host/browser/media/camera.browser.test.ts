import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Camera } from './camera'
import { extensionOf } from '../../../utils/file_type'
import { pictureSize } from '../../../utils/screen_picture'
import { coverOf, measureVideo, withVideo } from './videos'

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
  const seen = document.createElement('canvas')
  Object.assign(seen, { width: 320, height: 160 })
  const context = seen.getContext('2d')!
  const timer = setInterval(() => {
    context.fillStyle = '#00f'
    context.fillRect(0, 0, 160, 160)
    context.fillStyle = '#fff'
    context.fillRect(160, 0, 160, 160)
  }, 30)
  onTestFinished(() => clearInterval(timer))
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(seen.captureStream())
  await camera.open('back')
  // On its left edge: what this camera, which looks at its user, sees at the left is above.
  dispatchEvent(new DeviceOrientationEvent('deviceorientation', { beta: 0, gamma: -90 }))

  for (const picture of [await camera.takePhoto(), await coverOf(await film())]) {
    const bitmap = await createImageBitmap(picture)
    expect([bitmap.width, bitmap.height]).toEqual([160, 320])
    const drawn = new OffscreenCanvas(160, 320).getContext('2d')!
    drawn.drawImage(bitmap, 0, 0)
    const isWhite = (y: number) => drawn.getImageData(80, y, 1, 1).data[0]! > 200
    expect([40, 280].map(isWhite)).toEqual([false, true])
  }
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
