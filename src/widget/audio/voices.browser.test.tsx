import { render } from 'preact'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import type { TestControls } from '../../../sandbox/test_controls'
import { eventBus } from '../../eventbus/event_bus'
import { AudioEvent } from '../../eventbus/events'
import { forwardAudioEvents } from '../../manager/sound/audio_events'
import { startBrowserApp } from '../../testing/browser_app'
import type { Audio } from '../../model/audio'
import { OSSPutType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { routes } from '../../page/routes'
import { DirectoryInfo } from '../../utils/directory_info'
import { installMessenger } from '../../utils/message'
import { appNavigator } from '../../navigation/navigator'
import { pause } from '../../utils/pause'
import { AudioChatControl } from './audio_chat_control'
import { AudioSeekBarChatControl } from './audio_seek_bar_chat_control'
import { SendAudioButton } from './send_audio_button'

// A finger, a microphone that beeps, and a sandbox that takes what is sent and recognises it.

let server: TestControls
/** What the screen and the user were told, in order. */
let log: unknown[]
let voice: Audio | undefined
/** In microseconds. */
let recordTime: unknown

beforeAll(async () => {
  server = await startBrowserApp('voices@example.com')
  forwardAudioEvents()
  eventBus.on(AudioEvent, ({ data }) => (recordTime = data.recordTime))
  appNavigator.install(routes, '/login')
  installMessenger({ showSnackBar: text => log.push(text), showToast: text => log.push(text) })
})

beforeEach(() => {
  log = []
  voice = undefined
  return () => render(null, document.body)
})

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

/** A finger on the recorder, so many pixels above its middle, as the browser itself reports it. */
async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', up = 0) {
  const frame = window.frameElement!.getBoundingClientRect()
  const { left, top, width, height } = find('[aria-label=按住说话]').getBoundingClientRect()
  const scale = frame.width / innerWidth
  const point = { x: frame.left + (left + width / 2) * scale, y: frame.top + (top + height / 2 - up) * scale }
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [point] })
}

const showRecorder = (maxDuration = 15_000_000) =>
  render(
    <SendAudioButton
      path={`${DirectoryInfo.normalChatPath}/pcm`}
      ossPutType={OSSPutType.ChatWithAudio}
      language={Language.ZH}
      tip="松开发送  上滑取消"
      colors={['#d7ff24', '#cffc41', '#cffc41']}
      loadingColor="#d7ff24"
      enabled
      minDuration={1_000_000}
      maxDuration={maxDuration}
      onResult={(_asrRequestId, audio) => {
        voice = audio
        log.push(find('[role=status]').textContent)
      }}
      onRecording={isRecording => log.push(isRecording)}
      onTooShort={() => log.push('too short')}
    />,
    document.body,
  )

test('a voice that is at its longest is sent by itself, and ends another one when it’s played', async () => {
  showRecorder(1_200_000)
  await touch('touchStart')
  await expect.poll(() => document.body.textContent).toContain('松开发送')
  // As when a topic begins and its bar covers the recorder: whatever records is seen.
  document.body.inert = true
  expect(find('[popover]').checkVisibility()).toBe(true)
  document.body.inert = false
  await expect.poll(() => log).toEqual([true, '语音识别中...', false])
  await touch('touchEnd')
  expect(voice!.asrContent).toMatch(/^好的/)
  expect(voice!.duration).toBeGreaterThanOrEqual(1_200_000)

  const look = { audio: voice!, isSender: true, colors: ['#d7ff24', '#cffc41'], widthByDuration: true }
  render(
    <>
      <AudioChatControl audioId="pill" {...look} />
      <AudioSeekBarChatControl audioId="bar" audio={voice!} text="" />
    </>,
    document.body,
  )
  const playing = () =>
    [...document.querySelectorAll('button')].map(({ ariaPressed }) => ariaPressed === 'true')
  find('button').click()
  await expect.poll(playing).toEqual([true, false])
  find('label').click()
  await expect.poll(playing).toEqual([false, true])
  await expect.poll(() => find('input').ariaValueText).toBe('0:01')
  await expect.poll(playing).toEqual([false, false])
  expect(log).toHaveLength(3)
})

test('the phone knocks, and asks for the voice, only once its microphone is open', async () => {
  const { mediaDevices } = navigator
  const open = mediaDevices.getUserMedia.bind(mediaDevices)
  const asks = () => document.body.textContent.includes('松开发送')
  vi.spyOn(navigator, 'vibrate').mockImplementation(() => !!log.push('knock'))
  vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async wishes => {
    await pause(600)
    log.push(asks())
    return open(wishes)
  })
  onTestFinished(() => void vi.restoreAllMocks())
  showRecorder()
  await touch('touchStart')
  await expect.poll(() => log).toEqual([false, true, 'knock'])
  expect(asks()).toBe(true)
  await touch('touchMove', 20)
  await expect.poll(() => log.at(-1)).toBe(false)
  await touch('touchEnd')
})

test('what is slid away, too short or without a network isn’t sent, and the next voice is', async () => {
  const sent = (await server.log('put')).length
  showRecorder()
  const press = async () => {
    log = []
    await touch('touchStart')
    await expect.poll(() => log).toEqual([true])
  }
  await press()
  // Only the button itself can be touched: the next press may come before this recording has been closed.
  const { left, top, width } = find('[aria-label=按住说话]').getBoundingClientRect()
  const touched = [width / 2, width * 2].map(right =>
    document.elementFromPoint(left + right, top + width / 2),
  )
  expect(touched.map(element => element?.closest('button, [popover]')?.tagName)).toEqual(['BUTTON', 'DIV'])
  await touch('touchMove', 20)
  await expect.poll(() => log).toEqual([true, false])
  await touch('touchEnd')

  await press()
  await touch('touchEnd')
  await expect.poll(() => log).toEqual([true, 'too short', false])

  await press()
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await touch('touchEnd')
  await expect.poll(() => log).toEqual([true, '似乎与网络断开了连接', false])
  isOnline.mockRestore()
  expect(await server.log('put')).toHaveLength(sent)

  await press()
  await expect.poll(() => recordTime).toBeGreaterThan(1_000_000)
  await touch('touchEnd')
  await expect.poll(() => log).toEqual([true, '语音识别中...', false])
})

test('without the microphone nothing is recorded, and the user learns where to allow it', async () => {
  const { targetInfo } = await cdp().send('Target.getTargetInfo')
  const { browserContextId } = targetInfo
  const permission = { name: 'microphone' }
  const allow = (setting: 'denied' | 'granted') =>
    cdp().send('Browser.setPermission', { permission, setting, browserContextId })
  onTestFinished(async () => {
    await allow('granted')
  })
  await allow('denied')
  showRecorder()
  await touch('touchStart')
  await expect.poll(() => appNavigator.top?.name).toBe('/permissionDialog')
  await touch('touchEnd')
  expect(log).toEqual([])
})
