import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { RunningSandbox } from '../../../sandbox/server'
import { soon, startForApp, TestUser } from '../../../sandbox/test_user'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { AsrResultEvent, AudioEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { OSSPutType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { AsrResult } from '../../model/job_result'
import type { JsonMap } from '../../model/json'
import { MQTTMessageType } from '../../model/push_message'
import { installMessenger } from '../../utils/message'
import { signedObjectUrl, type ObjectToken } from '../../utils/object_signature'
import { SendAudioState } from './send_audio_state'

let sandbox: RunningSandbox
let user: TestUser
let phone: MemoryPhone
let recorder: SendAudioState
/** What the phone was asked for and what the screen and the user were told, in order. */
let log: unknown[]
const path = '/support/nc/pcm'
const finger = { x: 100, y: 100 }

const control = (name: string, body: JsonMap) =>
  fetch(`${sandbox.url}/sandbox/${name}`, { method: 'POST', body: JSON.stringify(body) })

beforeAll(async () => {
  sandbox = await startForApp()
  user = await new TestUser(sandbox.url).signIn('recorder@example.com')
  user.listen()
  user.takeOver()
})
afterAll(async () => {
  user.hangUp()
  await sandbox.close()
})

beforeEach(() => {
  log = []
  phone = new MemoryPhone()
  installPhone(phone)
  user.takeOver()
  user.pushes.length = 0
  installMessenger({ showSnackBar() {}, showToast: text => log.push(text) })
  const answer = (name: string, method: (args: never) => unknown) =>
    phone.methods.set(name, args => method(args as never))
  answer('permissions status', () => 'granted')
  answer('quorbel/audio startChatRecording', () => void log.push('start'))
  answer('quorbel/audio stopChatRecording', async ({ isSend }: { isSend: boolean }) => {
    log.push(isSend ? 'stop' : 'cancel')
    await phone.files.write(path, new Uint8Array(64_000))
  })
  answer(
    'quorbel/oss putObject',
    async (object: { objectName: string; path: string; tokenJson: ObjectToken }) => {
      // The next recording begins before this one has left.
      await phone.files.delete(path)
      const url = signedObjectUrl(object.tokenJson, object.objectName, Math.floor(Date.now() / 1000) + 60)
      return (await fetch(url, { method: 'PUT', body: await phone.files.read(object.path) })).ok
    },
  )
  recorder = new SendAudioState().start({
    path,
    ossPutType: OSSPutType.ChatWithAudio,
    language: Language.ZH,
    enabled: true,
    minDuration: 1_000_000,
    maxDuration: 15_000_000,
    onResult: (_asrRequestId, { duration, asrContent }) => log.push([duration, asrContent.length > 2]),
    onRecording: isRecording => log.push(isRecording),
    onTooShort: () => log.push('too short'),
  })
  return () => {
    recorder.end()
    vi.useRealTimers()
  }
})

/** The microphone hears so many seconds. */
async function speak(seconds: number) {
  eventBus.fire(new AudioEvent({ volume: 75, recordTime: seconds * 1e6 }))
  await soon(() => expect(recorder.time).toBe(seconds * 1e6))
}

/** Hands the next result of the server to the app. */
async function hearResult() {
  const result = await user.pushed(MQTTMessageType.PushAutomaticSpeechRecognition, AsrResult)
  eventBus.fire(new AsrResultEvent(result))
}

const voice = [2_000_000, true]

test('what is said while the button is held arrives with its text', async () => {
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  expect(recorder).toMatchObject({ isRecording: true, isStopping: true })
  await recorder.press(finger)
  await hearResult()
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice, false])
  expect(recorder).toMatchObject({ isRecording: false, isStopping: false })
  expect(await phone.files.list('/support/nc')).toEqual([])
})

test('a result that overtakes the reply isn’t lost', async () => {
  await control('reply', { path: '/voice/asr', performs: true, delayMs: 200 })
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  await hearResult()
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice, false])
})

test('sliding steeply up throws the recording away while the finger is still down', async () => {
  await recorder.press(finger)
  await speak(2)
  for (const [x, y] of [
    [100, 91],
    [80, 85],
    [130, 75],
  ])
    recorder.move({ x: x!, y: y! })
  expect(recorder.isStopping).toBe(false)
  recorder.move({ x: 105, y: 89 })
  recorder.release(finger)
  await expect.poll(() => log).toEqual(['start', true, 'cancel', false])
})

test('a recording at its longest is sent by itself, and once', async () => {
  await recorder.press(finger)
  await speak(15)
  expect(recorder.isStopping).toBe(true)
  recorder.release({ x: 100, y: 0 })
  await hearResult()
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice, false])
})

test('the recorder is never left running, however early the finger or the screen leaves', async () => {
  let begin = () => {}
  phone.methods.set('quorbel/audio startChatRecording', async () => {
    log.push('start')
    await new Promise<void>(resolve => (begin = resolve))
    log.push('started')
  })
  const pressed = recorder.press(finger)
  await expect.poll(() => log).toEqual(['start'])
  recorder.release(finger)
  begin()
  await pressed
  await expect.poll(() => log).toEqual(['start', 'started', 'stop', 'too short', false])

  log.length = 0
  void recorder.press(finger)
  await expect.poll(() => log).toEqual(['start'])
  recorder.end()
  begin()
  await expect.poll(() => log).toEqual(['start', 'started', 'cancel'])
})

test('a press counts only once the microphone is allowed, and only if the finger has rested', async () => {
  let allow = (_status: string) => {}
  phone.methods.set('permissions status', () => new Promise<string>(resolve => (allow = resolve)))
  for (const leave of [
    () => recorder.release(finger),
    () => recorder.move(finger),
    () => recorder.cancel(),
  ]) {
    const pressed = recorder.press(finger)
    leave()
    allow('granted')
    await pressed
  }
  phone.methods.set('permissions status', () => 'prompt')
  phone.methods.set('permissions request', () => false)
  await recorder.press(finger)
  expect([log, recorder.isRecording]).toEqual([[], false])
})

test('whatever fails, the button can be pressed again', async () => {
  const fail = () => {
    throw new Error('The microphone is busy')
  }
  const start = phone.methods.get('quorbel/audio startChatRecording')!
  phone.methods.set('quorbel/audio startChatRecording', fail)
  await expect(recorder.press(finger)).rejects.toThrow('busy')

  phone.methods.set('quorbel/audio startChatRecording', start)
  await recorder.press(finger)
  await speak(2)
  phone.setOnline(false)
  await recorder.stop(true)

  phone.setOnline(true)
  await recorder.press(finger)
  await speak(2)
  await control('reply', { path: '/voice/asr', code: 6010, msg: '请求已失效' })
  await recorder.stop(true)

  await recorder.press(finger)
  phone.methods.set('quorbel/audio stopChatRecording', fail)
  await expect(recorder.stop(true)).rejects.toThrow('busy')
  expect(log).toEqual(
    [
      ['录音失败，请重试', false],
      ['start', true, 'stop', '似乎与网络断开了连接', false],
      ['start', true, 'stop', '请求已失效', false],
      ['start', true, '录音失败，请重试', false],
    ].flat(),
  )
})

test('a result after a minute is still taken, without disturbing the next recording', async () => {
  await recorder.press(finger)
  await speak(2)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const stopped = recorder.stop(true)
  await vi.waitUntil(() => vi.getTimerCount() > 0 && user.pushes.length > 0)
  vi.advanceTimersByTime(60_000)
  await stopped
  vi.useRealTimers()
  await recorder.press(finger)
  await hearResult()
  await expect.poll(() => log).toEqual(['start', true, 'stop', '语音识别超时', false, 'start', true, voice])
  expect(recorder.isRecording).toBe(true)
})
