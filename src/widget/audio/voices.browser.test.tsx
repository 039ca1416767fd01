import { render } from 'preact'
import { beforeAll, expect, inject, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { installPhone } from '../../channel/phone'
import { openBrowserPhone } from '../../host/browser/browser_phone'
import { forwardAudioEvents } from '../../manager/audio_events'
import { mqttClient } from '../../manager/push_client'
import { signIn } from '../../manager/sign_in'
import type { Audio } from '../../model/audio'
import { OSSPutType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { HttpApi } from '../../net/http_api'
import { configuration } from '../../utils/configuration'
import { DirectoryInfo } from '../../utils/directory_info'
import { AudioSeekBarChatControl } from './audio_seek_bar_chat_control'
import { SendAudioButton } from './send_audio_button'

beforeAll(async () => {
  installPhone(await openBrowserPhone())
  await DirectoryInfo.init()
  configuration.apiOrigin = inject('sandbox')
  configuration.brokerUrl = `${inject('sandbox').replace('http', 'ws')}/mqtt`
  const reply = await HttpApi.emailLogin({ email: 'voices@example.com', verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.checkConnect()
  forwardAudioEvents()
})

/** A finger on the middle of an element, as the browser itself reports it. */
async function touch(type: 'touchStart' | 'touchEnd', element: Element) {
  const frame = window.frameElement!.getBoundingClientRect()
  const { left, top, width, height } = element.getBoundingClientRect()
  const scale = frame.width / innerWidth
  const point = { x: frame.left + (left + width / 2) * scale, y: frame.top + (top + height / 2) * scale }
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchStart' ? [point] : [] })
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

test('whoever holds the button and speaks gets a voice with its text, which plays to its end', async () => {
  const onResult = vi.fn<(asrRequestId: string, audio: Audio) => void>()
  const onRecording = vi.fn<(isRecording: boolean) => void>()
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
      maxDuration={15_000_000}
      onResult={onResult}
      onRecording={onRecording}
    />,
    document.body,
  )
  await touch('touchStart', find('button'))
  await expect.poll(() => onRecording.mock.calls).toEqual([[true]])
  expect(document.body.textContent).toContain('松开发送')
  await new Promise(resolve => setTimeout(resolve, 1500))
  await touch('touchEnd', find('button'))
  await expect.poll(() => find('[role=status]').textContent).toBe('语音识别中...')
  await expect.poll(() => onRecording.mock.calls, { timeout: 5000 }).toEqual([[true], [false]])
  const [[asrRequestId, audio] = []] = onResult.mock.calls
  expect(asrRequestId).toBeTruthy()
  expect(audio!.asrContent).toMatch(/^好的/)
  expect(audio!.duration).toBeGreaterThan(1_200_000)
  expect(audio!.duration).toBeLessThan(2_200_000)

  render(<AudioSeekBarChatControl audioId="voice" audio={audio!} text="" />, document.body)
  const isPressed = () => find('button').ariaPressed
  find('label').click()
  await expect.poll(isPressed).toBe('true')
  await expect.poll(() => find('input').ariaValueText, { timeout: 3000 }).toBe('0:01')
  await expect.poll(isPressed, { timeout: 3000 }).toBe('false')
})
