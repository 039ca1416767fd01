import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent, VideoActionEvent } from '../../eventbus/events'
import { MemoryCamera } from '../../host/memory/memory_camera'
import { appNavigator } from '../../navigation/navigator'
import { newPhone } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { pause } from '../../utils/pause'
import { RecorderState } from './recorder_state'

class Recorder extends RecorderState<void> {
  readonly previews: string[] = []
  /** In milliseconds. */
  readonly durations: number[] = []
  protected openPreview = (path: string) => void this.previews.push(path)
}

let camera: MemoryCamera
let said: string[]

beforeEach(async () => {
  camera = new MemoryCamera(await newPhone())
  said = hearMessages()
  vi.useFakeTimers({ now: new Date(2025, 2, 5, 9, 7, 3) })
})
afterEach(() => void vi.useRealTimers())

class Mark {}
const heard = () =>
  new Promise(resolve => {
    onTestFinished(eventBus.on(Mark, resolve))
    eventBus.fire(new Mark())
  })

/** Time passes only here; events are heard before and after it. */
async function pass(milliseconds = 0) {
  await heard()
  await vi.advanceTimersByTimeAsync(milliseconds)
  await heard()
}
const fail = () => Promise.reject(new Error('The camera is broken'))

/** Opens the screen, and gives the camera its place as soon as the screen would. */
async function open() {
  const recorder = new Recorder()
  let isShown = false
  recorder.drawWith(() => {
    if (isShown || recorder.missing?.length !== 0) return
    isShown = true
    onTestFinished(recorder.view.show(undefined as never))
  })
  recorder.start()
  recorder.listen(VideoActionEvent, ({ duration }) => recorder.durations.push(duration / 1000))
  onTestFinished(() => recorder.end())
  await pass()
  return recorder
}

async function hold(recorder: Recorder, milliseconds: number) {
  const recording = recorder.startRecording()
  await pass(milliseconds)
  recorder.stopRecording()
  await Promise.all([recording, pass(3000)])
}

test.each([
  { held: 300, startDelay: 0, duration: 1000 },
  { held: 5400, startDelay: 400, duration: 5000 },
  { held: 100, startDelay: 800, duration: 1000 },
  { held: 40_000, startDelay: 800, duration: 30_000 },
])(
  'held for $held ms, begun after $startDelay, a clip lasts $duration',
  async ({ held, startDelay, duration }) => {
    camera.before.startRecording = () => pause(startDelay)
    const recorder = await open()
    await hold(recorder, held)
    expect([recorder.durations, recorder.previews.length]).toEqual([[duration], 1])
    expect([recorder.isRecording, recorder.progress]).toEqual([false, 0])
  },
)

test('a clip is named by its time, and never takes the place of an older one', async () => {
  const recorder = await open()
  await hold(recorder, 0)
  vi.setSystemTime(new Date(2025, 2, 5, 9, 7, 3))
  await hold(recorder, 0)
  expect(recorder.previews).toEqual([
    '/support/camera/video_20250305_974.mp4',
    '/support/camera/video_20250305_974_2.mp4',
  ])
})

test.each(['startRecording', 'stopRecording'] as const)(
  'after a failed %s the button works again',
  async step => {
    const recorder = await open()
    camera.before[step] = fail
    const failure = recorder.startRecording().catch((error: Error) => error.message)
    recorder.stopRecording()
    await pass(2000)
    expect([await failure, said, recorder.previews]).toEqual([
      'The camera is broken',
      ['拍摄失败，请重试'],
      [],
    ])
    delete camera.before[step]
    await hold(recorder, 2000)
    expect(recorder.durations).toEqual([2000])
  },
)

test('the lens stays during a clip, and a screen that is closed during one keeps nothing', async () => {
  const recorder = await open()
  const recording = recorder.startRecording()
  await pass(15_000)
  recorder.switchCamera()
  await pass()
  expect([camera.lens, recorder.progress]).toEqual(['back', 0.5])
  recorder.end()
  await recording
  expect([camera.lens, recorder.previews, said]).toEqual([undefined, [], []])
})

test('the torch goes out with its lens, and a single lens stays', async () => {
  const recorder = await open()
  recorder.toggleTorch()
  await pass()
  expect(camera.isTorchOn).toBe(true)
  recorder.switchCamera()
  await pass()
  expect([camera.lens, camera.isTorchOn, recorder.isTorchOn]).toEqual(['front', false, false])

  camera.lenses = ['front']
  const other = await open()
  other.switchCamera()
  expect(other.cameraLensDirection).toBe('front')
})

test('the camera is open only while it can be seen; leaving the app ends a clip first', async () => {
  const recorder = await open()
  const lensAfter = async (change: () => void) => {
    change()
    await pass(200)
    return camera.lens
  }
  const app = (state: 'paused' | 'resumed') => () => eventBus.fire(new AppLifecycleStateChangeEvent(state))
  expect(await lensAfter(() => recorder.didPushNext())).toBeUndefined()
  expect(await lensAfter(app('resumed'))).toBeUndefined()
  expect(await lensAfter(() => recorder.didPopNext())).toBe('back')
  void recorder.startRecording()
  await pass(2000)
  expect(await lensAfter(app('paused'))).toBeUndefined()
  expect(recorder.durations).toEqual([2000])
  expect(await lensAfter(app('resumed'))).toBe('back')
})

test('a dismissed question is asked again; a refusal for good leads to the settings', async () => {
  Object.assign(camera.statuses, { camera: 'prompt', microphone: 'denied' })
  camera.agrees = false
  const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  onTestFinished(() => push.mockRestore())
  const recorder = await open()
  await recorder.requestPermission('camera')
  expect(recorder.missing).toEqual(['camera', 'microphone'])
  camera.agrees = true
  await recorder.requestPermission('camera')
  await recorder.requestPermission('microphone')
  expect([recorder.missing, camera.lens]).toEqual([['microphone'], undefined])
  expect(push.mock.calls).toEqual([['/permissionDialog', { permission: 'microphone' }]])

  delete camera.statuses.microphone
  await recorder.requestPermission('microphone')
  await pass()
  expect(camera.lens).toBe('back')
})

test('both permissions can be given in quick succession', async () => {
  camera.statuses.camera = camera.statuses.microphone = 'prompt'
  camera.agrees = true
  const recorder = await open()
  await Promise.all(recorder.devices.map(device => recorder.requestPermission(device)))
  expect(recorder.missing).toEqual([])
})

test.each(['granted', 'prompt'])(
  'a phone without a camera says so, and records nothing: %s',
  async status => {
    camera.lenses = []
    camera.statuses.camera = status
    const recorder = await open()
    await recorder.requestPermission('camera')
    await hold(recorder, 2000)
    expect([said, recorder.previews]).toEqual([['相机初始化失败'], []])
  },
)
