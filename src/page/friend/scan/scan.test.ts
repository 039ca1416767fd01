import { afterEach, beforeEach, expect, type MockInstance, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../../eventbus/events'
import { MemoryCamera } from '../../../host/memory/memory_camera'
import { ObjectType } from '../../../model/enum/enums'
import { appNavigator } from '../../../navigation/navigator'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { configuration } from '../../../utils/configuration'
import { QRCodeScanPageState } from './qr_code_scan_page_state'

const origin = 'https://api.example'
const [code, otherCode] = [`${origin}/scan?code=1`, `${origin}/scan?code=2`]
const post = { objectType: ObjectType.Media, object: 'post' }

let camera: MemoryCamera
let scanner: QRCodeScanPageState
let isOnTop: boolean
let replace: MockInstance
const opened = () => replace.mock.calls.map(([, name]) => name as string)

beforeEach(async () => {
  camera = new MemoryCamera(await newPhone())
  configuration.apiOrigin = origin
  replace = vi.spyOn(appNavigator, 'pushReplacement').mockResolvedValue(undefined)
  isOnTop = true
  scanner = new QRCodeScanPageState().start(undefined, undefined, () => isOnTop)
})
afterEach(() => {
  scanner.end()
  vi.restoreAllMocks()
})

test.each(['https://api.example:443', 'https://API.example/'])(
  'codes are recognised however the server is written: %s',
  async written => {
    vi.stubEnv('VITE_SERVER', written)
    vi.resetModules()
    onTestFinished(() => {
      vi.unstubAllEnvs()
      vi.resetModules()
    })
    const { addressOf } = await import('./scanned_codes')
    expect(addressOf(code)).toBe(code)
  },
)

test.each([
  '你好',
  '/scan?code=1',
  'http://api.example/scan',
  'https://api.example:8443/scan',
  'https://api.example.evil.test/scan',
  'https://api.example@evil.test/scan',
  'https://me@api.example/scan',
  'blob:https://api.example/scan',
])('%s is sent nowhere', async text => {
  const asked = answerRequests({})
  await scanner.startScan(text)
  expect(asked).toEqual([])
})

test.each([
  { objectType: ObjectType.Chat, object: 'chat' },
  { objectType: 11, object: 'post' },
  { objectType: ObjectType.Media, object: { id: 'post' } },
  { objectType: ObjectType.User, object: 'user' },
  { objectType: ObjectType.ChatGroup, object: { profileId: 'p' } },
  { objectType: ObjectType.AISpeaker, object: { modelId: 'm' } },
])('%j opens nothing and is asked about once; the next code is read', async reply => {
  const asked = answerRequests({ [code]: reply, [otherCode]: post })
  for (const text of [code, code, otherCode]) await scanner.startScan(text)
  expect([asked.length, opened()]).toEqual([2, ['/mediaDetail']])
})

test('a code is looked up one at a time, again after a refusal, and opens nothing under another screen', async () => {
  const said = hearMessages()
  const answers: Record<string, unknown> = { [code]: new BaseResponse(6040, '二维码已失效') }
  const asked = answerRequests(answers)
  await Promise.all([scanner.startScan(code), scanner.startScan(code)])
  expect([asked.length, said]).toEqual([1, ['二维码已失效']])

  answers[code] = post
  const lookup = scanner.startScan(code)
  isOnTop = false
  await lookup
  expect(opened()).toEqual([])
  isOnTop = true
  await scanner.startScan(code)
  expect(opened()).toEqual(['/mediaDetail'])
})

test('the camera runs only with the user’s leave, and only while it can be seen', async () => {
  camera.statuses.camera = 'prompt'
  for (const agrees of [false, true]) {
    camera.agrees = agrees
    await scanner.checkCameraPermission()
    expect(scanner.isScanning).toBe(agrees)
  }
  scanner.toggleTorch()
  scanner.didPushNext()
  expect([scanner.isScanning, scanner.isTorchOn]).toEqual([false, false])
  scanner.didPopNext()
  expect(scanner.isScanning).toBe(true)
  eventBus.fire(new AppLifecycleStateChangeEvent('paused'))
  await expect.poll(() => scanner.isScanning).toBe(false)
})
