import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { SessionTopicCache } from '../../cache/conversations/session_topic_cache'
import { eventBus } from '../../eventbus/event_bus'
import { SessionTopicEvent } from '../../eventbus/events'
import { OSSPutType, SessionType } from '../../model/enum/enums'
import { Language } from '../../model/enum/named_enums'
import { Topic } from '../../model/topic'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { withLi } from '../../testing/conversation'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { pause } from '../../utils/pause'
import { SendAudioState } from '../../widget/audio/send_audio_state'
import { ChatPageState } from './chat_page_state'
import { showStartTopicDialog } from './player/topic/start_topic_dialog'

const check = '/topic/check_session_topic_mode'
const topic = { id: 't', sessionId: 'li', targetUserId: 'me', sessionType: SessionType.User, isOver: 0 }
const running = { is_on_topic_mode: true, topic }

let phone: MemoryPhone
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  for (const method of [
    'audio player stop',
    'quorbel/audio startChatRecording',
    'quorbel/audio stopChatRecording',
  ])
    phone.methods.set(method, () => {})
  phone.methods.set('permissions status', () => 'granted')
  answers = { [check]: running }
  asked = answerRequests(answers)
  const row = (State: new () => PageState) => ({
    kind: routeKinds.standard,
    load: async () => page(State, () => null),
  })
  appNavigator.install(
    { '/chat': row(ChatPageState as never), '/topicPlayer': row(class extends PageState {}) },
    '/chat',
  )
})
afterEach(() => {
  for (const { state } of appNavigator.open) state.end()
  appNavigator.routes = []
  vi.restoreAllMocks()
})

async function openConversation() {
  void appNavigator.push('/chat', { session: withLi() })
  await expect.poll(() => appNavigator.top?.name).toBe('/chat')
  return appNavigator.top!.state as ChatPageState
}
const shown = () => appNavigator.open.map(({ name }) => name)

test('who speaks before the server has told of a running topic isn’t cut short by it', async () => {
  let answer = () => {}
  answers[check] = () => new Promise(resolve => (answer = () => resolve(running)))
  const { topicMode } = await openConversation()
  const recorder = new SendAudioState().start({
    path: '/support/pcm',
    ossPutType: OSSPutType.ChatWithAudio,
    language: Language.ZH,
    enabled: true,
    minDuration: 1_000_000,
    maxDuration: 15_000_000,
    onResult() {},
    onRecording() {},
  })
  onTestFinished(() => recorder.end())
  await recorder.press({ x: 0, y: 0 })
  answer()
  await expect.poll(() => topicMode.isOn).toBe(true)
  await pause(50)
  expect(recorder).toMatchObject({ isRecording: true, isStopping: false })
})

test('a conversation that is opened without a network shows the topic that it knows of', async () => {
  await SessionTopicCache.insertSessionTopic(Topic.fromJson(topic))
  answers[check] = new BaseResponse(1000, '似乎与网络断开了')
  const { topicMode } = await openConversation()
  await pause(100)
  expect(topicMode.isOn).toBe(true)
})

test('a conversation that couldn’t ask learns of a running topic once the network is back', async () => {
  answers[check] = new BaseResponse(1000, '似乎与网络断开了')
  const { topicMode } = await openConversation()
  await pause(100)
  answers[check] = running
  phone.setOnline(false)
  phone.setOnline(true)
  await expect.poll(() => topicMode.isOn, { timeout: 5000 }).toBe(true)
})

test('of two who begin a topic at once, the second comes into that of the first', async () => {
  answers[check] = { is_on_topic_mode: false }
  const { topicMode } = await openConversation()
  await pause(100)
  const said = hearMessages()
  Object.assign(answers, {
    [check]: running,
    '/topic/start_session_topic': new BaseResponse(6401, '话题模式已开启'),
  })
  void showStartTopicDialog(topicMode)
  await topicMode.start(appNavigator.top!.state)
  await pause(50)
  await delivered()
  expect([said, shown()]).toEqual([['话题模式已开启'], ['/chat', '/topicPlayer']])
})

test('a late reply doesn’t bring back a topic that has ended meanwhile', async () => {
  let answer = () => {}
  answers[check] = () => new Promise(resolve => (answer = () => resolve(running)))
  const { topicMode } = await openConversation()
  await expect.poll(() => asked.length).toBe(1)
  const over = Topic.fromJson({ ...topic, isOver: 1 })
  await SessionTopicCache.insertSessionTopic(over)
  eventBus.fire(new SessionTopicEvent(over))
  await delivered()
  answers[check] = { is_on_topic_mode: false, topic: over.toJson() }
  answer()
  await expect.poll(() => asked.length).toBe(2)
  await pause(50)
  expect([topicMode.isOn, shown()]).toEqual([false, ['/chat']])
})

test('who begins a topic sees it, though the end of the last one is told only then', async () => {
  answers[check] = { is_on_topic_mode: false }
  const { topicMode } = await openConversation()
  await expect.poll(() => asked.length).toBe(1)
  answers[check] = answers['/topic/start_session_topic'] = running
  void showStartTopicDialog(topicMode)
  await topicMode.start(appNavigator.top!.state)
  for (const [id, isOn] of [
    ['last', true],
    ['t', false],
  ] as const) {
    const over = Topic.fromJson({ ...topic, id, isOver: 1 })
    await SessionTopicCache.insertSessionTopic(over)
    eventBus.fire(new SessionTopicEvent(over))
    await delivered()
    await pause(50)
    expect(topicMode.isOn).toBe(isOn)
  }
})
