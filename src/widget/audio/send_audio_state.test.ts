import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { AsrResultEvent, AudioEvent } from '../../eventbus/events'
import { silence, whenSilenced } from '../../manager/sound/silence'
import { delivered } from '../../testing/delivery'
import { startTestApp } from '../../testing/app'
import { signInByCode } from '../../testing/sign_in'
import { until } from '../../testing/waiting'
import { OSSPutType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { MQTTMessageType } from '../../model/push_message'
import { installMessenger } from '../../utils/message'
import { SendAudioState } from './send_audio_state'

let app: Awaited<ReturnType<typeof startTestApp>>
let userId: string
let recorder: SendAudioState
/** What the phone was asked for, and what the screen and the user were told, in order. */
let log: unknown[]
const path = '/support/nc/pcm'
const finger = { x: 100, y: 100 }

const answer = (name: string, method: (args: never) => unknown) =>
  app.phone.methods.set(name, args => method(args as never))
/** Two seconds, bare. */
const record = () => app.phone.files.write(path, new Uint8Array(64_000))

beforeAll(async () => {
  app = await startTestApp({ speed: 50 })
  userId = (await signInByCode('recorder@example.com')).id
})
afterAll(() => app.close())

beforeEach(() => {
  log = []
  installMessenger({ showSnackBar() {}, showToast: text => log.push(text) })
  answer('permissions status', () => 'granted')
  answer('quorbel/audio startChatRecording', () => void log.push('start'))
  answer('quorbel/audio stopChatRecording', ({ isSend }: { isSend: boolean }) => {
    log.push(isSend ? 'stop' : 'cancel')
    return record()
  })
  recorder = new SendAudioState().start({
    path,
    ossPutType: OSSPutType.ChatWithAudio,
    language: Language.ZH,
    enabled: true,
    minDuration: 1_000_000,
    maxDuration: 15_000_000,
    onResult: (_asrRequestId, { duration, asrContent }) => log.push([duration, asrContent]),
    onRecording: isRecording => log.push(isRecording),
    onTooShort: () => log.push('too short'),
  })
  return () => recorder.end()
})

/** The microphone hears so many seconds. */
async function speak(seconds: number) {
  eventBus.fire(new AudioEvent({ volume: 75, recordTime: seconds * 1e6 }))
  await delivered()
}

const voice = [2_000_000, '好的，我知道了。']

test('what is said while the button is held arrives with its text', async () => {
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  expect(recorder).toMatchObject({ isRecording: true, isStopping: true })
  await recorder.press(finger)
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice, false])
  expect(recorder).toMatchObject({ isRecording: false, isStopping: false })
  expect((await app.phone.files.list('/support/nc')).map(file => file.path)).toEqual([path])
})

test('the next screen’s recording changes nothing about the last one', async () => {
  await app.server.reply({ path: '/user/get_publish_permission', performs: true, delayMs: 100 })
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  await expect.poll(() => log).toContain('stop')
  await app.phone.files.write(path, new Uint8Array(320_000))
  await expect.poll(() => log).toContainEqual(voice)
})

test('a voice goes where it was spoken for, though its button has got another purpose, and has gone', async () => {
  await app.server.reply({ path: '/voice/asr', performs: true, delayMs: 100 })
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  Object.assign(recorder, { args: { ...recorder.args, onResult: () => log.push('elsewhere') } })
  recorder.end()
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice])
})

test('a result that overtakes the reply isn’t lost', async () => {
  await app.server.reply({ path: '/voice/asr', performs: true, delayMs: 200 })
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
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
  recorder.release({ x: 100, y: 0 })
  await expect.poll(() => log).toEqual(['start', true, 'stop', voice, false])
})

test('the recorder is never left running, however early the finger or the screen leaves', async () => {
  let begin = () => {}
  app.phone.methods.set('quorbel/audio startChatRecording', async () => {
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

test.each([
  ['too short', () => recorder.release(finger), ['stop', 'too short']],
  ['thrown away', () => recorder.release({ x: 100, y: 0 }), ['cancel']],
])('the next press records, however soon it follows a recording that was %s', async (_, end, ended) => {
  await recorder.press(finger)
  end()
  void recorder.press(finger)
  expect(recorder).toMatchObject({ isStopping: true, isRecognising: false })
  await expect.poll(() => log).toEqual(['start', true, ...ended, false, 'start', true])
})

test('a press while a voice is on its way counts neither then nor later', async () => {
  await app.server.reply({ path: '/voice/asr', performs: true, delayMs: 200 })
  await recorder.press(finger)
  await speak(2)
  recorder.release(finger)
  await recorder.press(finger)
  await expect.poll(() => recorder.isRecognising).toBe(true)
  await recorder.press(finger)
  await expect.poll(() => log.at(-1)).toBe(false)
  await delivered()
  expect(log).toEqual(['start', true, 'stop', voice, false])
})

test('a recording ends what plays, and is thrown away when a screen covers its button', async () => {
  const stopSound = vi.fn<() => void>()
  recorder.endWith(whenSilenced(stopSound))
  await recorder.press(finger)
  expect(stopSound).toHaveBeenCalledOnce()
  silence()
  await expect.poll(() => log).toEqual(['start', true, 'cancel', false])
})

test('a press counts only once the microphone is allowed, and only if the finger has rested', async () => {
  let allow = (_status: string) => {}
  app.phone.methods.set('permissions status', () => new Promise<string>(resolve => (allow = resolve)))
  for (const leave of [
    () => recorder.release(finger),
    () => recorder.move({ x: 120, y: 100 }),
    () => recorder.cancel(),
  ]) {
    const pressed = recorder.press(finger)
    leave()
    allow('granted')
    await pressed
  }
  app.phone.methods.set('permissions status', () => 'prompt')
  app.phone.methods.set('permissions request', () => false)
  await recorder.press(finger)
  expect([log, recorder.isRecording]).toEqual([[], false])
})

test('whatever fails, the button can be pressed again', async () => {
  const fail = () => {
    throw new Error('The microphone is busy')
  }
  const start = app.phone.methods.get('quorbel/audio startChatRecording')!
  app.phone.methods.set('quorbel/audio startChatRecording', fail)
  await expect(recorder.press(finger)).rejects.toThrow('busy')

  app.phone.methods.set('quorbel/audio startChatRecording', start)
  await recorder.press(finger)
  await speak(2)
  app.phone.setOnline(false)
  await recorder.stop(true)

  app.phone.setOnline(true)
  await recorder.press(finger)
  await speak(2)
  await app.server.reply({ path: '/user/get_publish_permission', httpStatus: 500 })
  await recorder.stop(true)

  await recorder.press(finger)
  await speak(2)
  await app.server.reply({ path: '/voice/asr', code: 6010, msg: '请求已失效' })
  await recorder.stop(true)

  await recorder.press(finger)
  app.phone.methods.set('quorbel/audio stopChatRecording', fail)
  await expect(recorder.stop(true)).rejects.toThrow('busy')
  expect(log).toEqual(
    [
      ['录音失败，请重试', false],
      ['start', true, 'stop', '似乎与网络断开了连接', false],
      ['start', true, 'stop', '上传语音失败', false],
      ['start', true, 'stop', '请求已失效', false],
      ['start', true, '录音失败，请重试', false],
    ].flat(),
  )
})

/** The server hears nothing in a voice for a minute. `push` gives the result after all. */
async function speakInVain() {
  await app.server.reply({ path: '/voice/asr', code: 0, data: { asrRequestId: 'late' } })
  await recorder.press(finger)
  await speak(2)
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const stopped = recorder.stop(true)
  await until(() => vi.getTimerCount() > 0)
  vi.advanceTimersByTime(60_000)
  vi.useRealTimers()
  await stopped
  const late = { asrRequestId: 'late', text: '你好', duration: 1_000_000 }
  return () => app.server.push(userId, MQTTMessageType.PushAutomaticSpeechRecognition, late, 2)
}

test('a result after a minute comes too late for a button that has gone', async () => {
  const push = await speakInVain()
  recorder.end()
  const arrived = new Promise<void>(resolve => eventBus.on(AsrResultEvent, () => resolve()))
  await push()
  await arrived
  await delivered()
  expect(log).toEqual(['start', true, 'stop', '语音识别超时', false])
})

test('a result after a minute is still taken, without disturbing the next recording', async () => {
  const push = await speakInVain()
  await recorder.press(finger)
  await push()
  await expect.poll(() => log.at(-1)).toEqual([1_000_000, '你好'])
  expect(log).toEqual(['start', true, 'stop', '语音识别超时', false, 'start', true, log.at(-1)])
  expect(recorder).toMatchObject({ isRecording: true, isStopping: false })
})
