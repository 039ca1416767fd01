import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DatabaseManager } from '../../../../cache/database_manager'
import { SessionTopicCache } from '../../../../cache/conversations/session_topic_cache'
import { eventBus } from '../../../../eventbus/event_bus'
import { NewSessionTopicChatsEvent, SessionTopicEvent } from '../../../../eventbus/events'
import { silenceForRecording } from '../../../../manager/sound/silence'
import { Audio } from '../../../../model/audio'
import { ChatType } from '../../../../model/enum/chat_type'
import { SessionType } from '../../../../model/enum/enums'
import type { JsonMap } from '../../../../model/json'
import { nowInSeconds } from '../../../../model/time'
import { Topic } from '../../../../model/topic'
import { recordedVoice, spokenVoice } from '../../../../model/voice'
import { appNavigator } from '../../../../navigation/navigator'
import { HttpErrorResponse } from '../../../../net/network'
import { BaseResponse } from '../../../../net/response/base_response'
import { onPushChat } from '../../../../manager/messages/pushed_chats'
import { play } from '../../../../testing/clock'
import { answerRequests, signIn } from '../../../../testing/account'
import { fromLi, toLi, withLi } from '../../../../testing/conversation'
import { ListeningPhone, pass } from '../../../../testing/listening_phone'
import { hearMessages } from '../../../../testing/messages'
import { draftOf } from '../../conversation_draft'
import { EditTopicPermissionPageState } from './edit_topic_permission_page'
import { TopicPlayerPageState } from './topic_player_page_state'

const check = '/topic/check_topic_mode'
const pages = '/topic/get_session_topic_chats'
const add = '/topic/add_session_topic_ai_chat'
const refusal = new BaseResponse(500, '稍后再试')
const taken = { chat: fromLi('taken').toJson() }

let phone: ListeningPhone
let screen: TopicPlayerPageState
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>
/** What the server has. */
let spoken: unknown[]

function pageAt({ lastScore, size }: JsonMap) {
  const [start, end] = [Number(lastScore), Math.min(spoken.length, Number(lastScore) + Number(size))]
  return { chats: spoken.slice(start, end), lastScore: String(end), noMoreData: end === spoken.length }
}

beforeEach(async () => {
  await DatabaseManager.clean()
  phone = await ListeningPhone.start()
  phone.setOnline(true)
  await signIn('me')
  spoken = []
  answers = { [check]: { is_on_topic_mode: true, topic: { id: 'topic' } }, [pages]: pageAt }
  asked = answerRequests(answers)
})
afterEach(() => {
  screen.end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** "李1" is a voice of that name by 李; those of "me" are the user's. */
function speak(...names: string[]) {
  for (const name of names) {
    const id = name.replace(/\d+/, '')
    const fields = { chatType: ChatType.Audio, sender: { id, name: id }, audio: phone.voice(name).toJson() }
    spoken.push(fromLi(name, fields).toJson())
  }
}

async function push(...names: string[]) {
  speak(...names)
  eventBus.fire(new NewSessionTopicChatsEvent())
  await pass(500)
}

async function open({ plays = true } = {}) {
  screen = new TopicPlayerPageState().start({ session: withLi(), topicId: 'topic' })
  await pass(500)
  if (plays) screen.player.togglePlay()
}

test('it opens paused, then names each speaker once and plays through every page, past what is no voice', async () => {
  const many = Array.from({ length: 12 }, (_, index) => `李${index}`)
  speak(...many, 'me1')
  spoken.push(fromLi('text').toJson())
  speak('me2')
  await open({ plays: false })
  expect(phone.heard).toEqual([])
  screen.player.togglePlay()
  for (let round = 0; round < 4; round++) await phone.playToEnd()
  expect(phone.heard).toEqual(['李说', ...many, '你说', 'me1', '你说', 'me2'])
})

test('a new voice waits for the last one to end, and plays at once when it has', async () => {
  await open()
  await push('李1')
  await phone.end()
  await pass(200)
  await push('李2')
  expect(phone.heard).toEqual(['李说', '李1'])
  await phone.playToEnd()
  await push('王1')
  await phone.playToEnd()
  expect(phone.heard).toEqual(['李说', '李1', '李2', '王说', '王1'])
})

test('a push during a load is made up for', async () => {
  await open()
  let answer = () => {}
  answers[pages] = (body: JsonMap) => {
    const page = pageAt(body)
    answers[pages] = pageAt
    return new Promise(resolve => (answer = () => resolve(page)))
  }
  await push('李1')
  await push('李2')
  answer()
  await phone.playToEnd()
  expect(phone.heard).toEqual(['李说', '李1', '李2'])
})

test('a failed page ends the waiting, and the next push loads it with what the topic is', async () => {
  speak('李1')
  const topic = answers[check]
  answers[pages] = answers[check] = refusal
  await open()
  expect([screen.isWaiting, screen.chats.isLoading]).toEqual([false, false])
  Object.assign(answers, { [pages]: pageAt, [check]: topic })
  await push('李2')
  await phone.playToEnd()
  expect([screen.topic?.id, screen.isWaiting, phone.heard]).toEqual(['topic', true, ['李说', '李1', '李2']])
})

test('who has left the group reads so once, and finds its topic closed and complete', async () => {
  const said = hearMessages()
  answers[pages] = answers[check] = new BaseResponse(6191, '你已不在该群聊中')
  await open()
  await push()
  expect([said, screen.isOnTopicMode, screen.isComplete]).toEqual([['你已不在该群聊中'], false, true])
})

test('the recorder lets the voice finish but starts no other, and closes with this topic alone', async () => {
  answers[check] = refusal
  speak('李1')
  await open()
  screen.toggleRecord()
  await phone.playToEnd()
  expect([phone.heard, screen.player.item?.key]).toEqual([['李说'], '李1'])

  for (const [id, isOn] of [
    ['other', true],
    ['topic', false],
  ] as const) {
    eventBus.fire(new SessionTopicEvent(Topic.of({ id, isOver: 1 })))
    await pass(0)
    expect([screen.isOnTopicMode, screen.showRecord, screen.isWaiting]).toEqual([isOn, isOn, isOn])
  }
  const said = hearMessages()
  screen.toggleRecord()
  await screen.writeVoice()
  expect(said).toEqual(['话题已经结束，不支持再发送语音', '话题已经结束，不支持再发送AI语音'])
})

test('a voice is sent with the mentions that it still holds; a refusal and a missing network are told', async () => {
  await open()
  const said = hearMessages()
  const mentions = new Map(Object.entries({ li: '李四', wang: '王五' }))
  const voice = spokenVoice('request', Audio.of({ asrContent: '@李四 你好' }), mentions)
  answers[add] = refusal
  await screen.addSessionTopicAIAudioChat(voice)
  phone.setOnline(false)
  await screen.addSessionTopicAIAudioChat(voice)
  expect(said).toEqual(['稍后再试', '似乎与网络断开了'])
  expect(asked.filter(({ path }) => path === add).map(({ body }) => body.atUsers)).toEqual([{ li: '李四' }])
})

test('what is said while the topic ends arrives as an ordinary voice', async () => {
  await open()
  const said = hearMessages()
  answers[add] = new BaseResponse(6403, '话题模式已关闭')
  answers[check] = { is_on_topic_mode: false, topic: { id: 'topic' } }
  answers['/chat/add_ai_audio_chat'] = { chat: toLi('copy', { chatType: ChatType.Audio }).toJson() }
  const audio = phone.voice('再见')
  expect(await screen.addSessionTopicAIAudioChat(recordedVoice('job', audio))).toBe(true)
  const ordinary = asked.find(({ path }) => path === '/chat/add_ai_audio_chat')
  expect([ordinary?.body.asrRequestId, said, screen.isOnTopicMode]).toEqual([
    'job',
    ['话题模式已关闭，语音已转到聊天中'],
    false,
  ])
})

test.each([
  ['somebody else was quicker', new BaseResponse(6403, '话题模式已关闭')],
  ['the reply was lost', HttpErrorResponse.unexpected],
])('a topic that the user ends is closed though %s, and never ended twice', async (_, reply) => {
  await open()
  const said = hearMessages()
  answers['/topic/stop_session_topic'] = reply
  answers[check] = { is_on_topic_mode: false, topic: { id: 'topic', isOver: 1 } }
  await screen.stopTopic()
  await pass(2000)
  expect([said, screen.isOnTopicMode]).toEqual([['话题已关闭'], false])
  expect(asked.filter(({ path }) => path === '/topic/stop_session_topic')).toHaveLength(1)
})

test('a recorder that is held stays until it is let go, though the topic has ended', async () => {
  await open()
  screen.toggleRecord()
  const letGo = silenceForRecording()
  eventBus.fire(new SessionTopicEvent(Topic.of({ id: 'topic', isOver: 1 })))
  await pass(0)
  expect([screen.isOnTopicMode, screen.showRecord]).toEqual([false, true])
  letGo()
  screen.didRecord(false)
  expect(screen.showRecord).toBe(false)
})

test('voices are handed over in the order in which they were spoken, however slow the first is', async () => {
  await open()
  const answer: (() => void)[] = []
  answers[add] = () => new Promise(resolve => answer.push(() => resolve(taken)))
  const sent = () => asked.filter(({ path }) => path === add).map(({ body }) => body.asrRequestId)
  const spoken = { first: '嗯', second: '嗯', third: '好' }
  for (const [id, asrContent] of Object.entries(spoken))
    void screen.addSessionTopicAIAudioChat(recordedVoice(id, Audio.of({ asrContent })))
  for (const count of [1, 2, 3]) {
    await pass(0)
    expect(sent()).toEqual(Object.keys(spoken).slice(0, count))
    answer[count - 1]!()
  }
})

test.each<[string, () => unknown]>([
  [
    'a page hangs',
    async () => {
      answers[pages] = () => new Promise(() => {})
      await push()
      answers[pages] = pageAt
    },
  ],
  ['only the first page of many is loaded', () => speak(...Array.from({ length: 25 }, (_, n) => `李${n}`))],
  ['the player has gone', () => screen.end()],
])('a voice that stands in the topic counts as sent, though the reply was lost and %s', async (_, happen) => {
  await open()
  const said = hearMessages()
  answers[add] = async () => {
    await happen()
    const audio = { ...phone.voice('me1').toJson(), asrContent: '晚上七点见' }
    const fields = { chatType: ChatType.Audio, sender: { id: 'me' }, audio, createdAt: nowInSeconds() }
    spoken.push(fromLi('copy', fields).toJson())
    return HttpErrorResponse.unexpected
  }
  await screen.speak(recordedVoice('job', Audio.of({ asrContent: '晚上七点见' })))
  expect([said, draftOf(screen.args.session).text]).toEqual([[], ''])
})

test('a voice that says the same as the last one isn’t taken for that when its reply is lost', async () => {
  await open()
  const audio = Audio.fromJson({ ...phone.voice('me1').toJson(), asrContent: '嗯' })
  const fields = { chatType: ChatType.Audio, sender: { id: 'me' }, audio: audio.toJson() }
  const first = fromLi('first', { ...fields, createdAt: nowInSeconds() }).toJson()
  answers[add] = () => {
    spoken.push(first)
    answers[add] = HttpErrorResponse.unexpected
    return { chat: first }
  }
  const draft = draftOf(screen.args.session)
  for (const _time of [1, 2]) await screen.speak(recordedVoice('job', audio))
  await push()
  expect(draft.text).toBe('嗯')
  draft.clear()
})

test('of a phrase that is said twice at once both may arrive, though the first reply is lost', async () => {
  await open()
  const audio = Audio.fromJson({ ...phone.voice('me1').toJson(), asrContent: '嗯' })
  const fields = { chatType: ChatType.Audio, sender: { id: 'me' }, audio: audio.toJson() }
  const arrive = (id: string) => {
    const chat = fromLi(id, { ...fields, createdAt: nowInSeconds() }).toJson()
    spoken.push(chat)
    return { chat }
  }
  answers[pages] = HttpErrorResponse.unexpected
  answers[add] = () => {
    arrive('first')
    answers[add] = () => arrive('second')
    return HttpErrorResponse.unexpected
  }
  await Promise.all([1, 2].map(() => screen.speak(recordedVoice('job', audio))))
  answers[pages] = pageAt
  await push()
  expect(draftOf(screen.args.session).text).toBe('')
})

test.each<[string, () => unknown]>([
  ['once the network is back', () => (phone.setOnline(false), phone.setOnline(true))],
  ['by a tap on the list’s foot', () => screen.loadMore()],
])('a voice whose page got lost is fetched %s', async (_, askAgain) => {
  speak('李1')
  await open()
  await phone.playToEnd()
  answers[pages] = refusal
  await push('李2')
  answers[pages] = pageAt
  expect([screen.isWaiting, screen.isComplete]).toEqual([false, false])
  askAgain()
  await phone.playToEnd()
  expect(phone.heard).toEqual(['李说', '李1', '李2'])
})

test('the phone stays awake for some minutes of silence, and sleeps where nobody has spoken or will speak', async () => {
  let isLit = false
  phone.methods.set('screen keepOn', args => void ({ isOn: isLit } = args as { isOn: boolean }))
  await open()
  await pass(1000)
  expect(isLit).toBe(false)
  await push('李1')
  await phone.playToEnd()
  await pass(60_000)
  expect(isLit).toBe(true)
  await pass(300_000)
  expect(isLit).toBe(false)
  await push('李2')
  await phone.playToEnd()
  expect(isLit).toBe(true)
  eventBus.fire(new SessionTopicEvent(Topic.of({ id: 'topic', isOver: 1 })))
  await pass(0)
  expect(isLit).toBe(false)
})

test('a voice that couldn’t be sent is there for another try, and one that was sent is gone', async () => {
  await open()
  const draft = draftOf(screen.args.session)
  const written = spokenVoice('request', Audio.of({ asrContent: '你好' }), new Map())
  const recording = recordedVoice('job', Audio.of({ asrContent: '晚上见' }))
  vi.spyOn(appNavigator, 'show').mockResolvedValue(written)
  for (const [voice, send] of [
    [written, () => screen.writeVoice()],
    [recording, () => screen.speak(recording)],
  ] as const) {
    phone.setOnline(false)
    await send()
    expect([draft.text, draft.voice]).toEqual([voice.audio.asrContent, voice])
    draft.clear()
    phone.setOnline(true)
    answers[add] = taken
    await send()
    expect(draft.text).toBe('')
  }
})

test('the voices are asked for together with the topic, and come no sooner', async () => {
  speak('李1')
  const topic = answers[check]
  let answer = () => {}
  answers[check] = () => new Promise(resolve => (answer = () => resolve(topic)))
  await open({ plays: false })
  expect([asked.map(({ path }) => path), screen.chats.isLoading]).toEqual([[pages, check], true])
  expect(screen.chats.items).toEqual([])
  answer()
  await pass(0)
  expect([screen.topic?.id, screen.chats.items.length]).toEqual(['topic', 1])
})

test('closed while it slides in, it asks for nothing', async () => {
  screen = new TopicPlayerPageState().start({ session: withLi(), topicId: 'topic' })
  screen.end()
  await pass(500)
  expect(asked).toEqual([])
})

test('listening to an old topic leaves the running one stored', async () => {
  const place = { sessionId: 'me', targetUserId: 'li', sessionType: SessionType.User }
  await SessionTopicCache.insertSessionTopic(Topic.of({ ...place, id: 'running', isOver: 0 }))
  answers[check] = { is_on_topic_mode: false, topic: Topic.of({ ...place, id: 'topic', isOver: 1 }).toJson() }
  await open()
  expect(screen.isOnTopicMode).toBe(false)
  expect(await SessionTopicCache.isSessionTopicMode('me', 'li', SessionType.User)).toBe(true)
})

test('a topic that was made public says so and can be made private again, though its editor was left at once', async () => {
  const setPublic = '/topic/set_topic_is_public'
  answers[setPublic] = ({ isPublic }: JsonMap) => ({ topic: { id: 'topic', isPublic } })
  await open({ plays: false })
  for (const isPublic of [true, false]) {
    const editor = new EditTopicPermissionPageState().start({ topic: screen.topic! })
    editor.isPublic = isPublic
    void editor.finish()
    editor.end()
    expect(screen.topic?.isPublic).toBe(Number(isPublic))
  }
  await pass(0)
  const sent = asked.filter(({ path }) => path === setPublic)
  expect(sent.map(({ body }) => body.isPublic)).toEqual([1, 0])
})

test('a refusal takes back what an editor that was left has made of a topic', async () => {
  answers['/topic/set_topic_is_public'] = refusal
  await open({ plays: false })
  vi.spyOn(appNavigator, 'push').mockImplementation(async () => {
    const editor = new EditTopicPermissionPageState().start({ topic: screen.topic! })
    editor.isPublic = true
    void editor.finish()
    editor.end()
    return undefined
  })
  await screen.editPermission()
  await pass(0)
  expect(screen.topic?.isPublic).toBe(0)
})

test.each([0, 1])(
  'who listens to a topic sees that another member has opened it to everybody (over: %i)',
  async isOver => {
    await open({ plays: false })
    const notice = fromLi('notice', {
      chatType: ChatType.SetSessionTopicPublic,
      content: JSON.stringify({ id: 'topic', isPublic: 1, isOver }),
    })
    await play(onPushChat({ chats: [notice.toJson()], startPushTs: 0 }, work => work))
    await pass(0)
    expect(screen.topic?.isPublic).toBe(1)
  },
)

test('a topic is as public as its editor says, though a reply was lost', async () => {
  await open({ plays: false })
  let isPublic = 0
  answers['/topic/set_topic_is_public'] = (body: JsonMap) => {
    isPublic = Number(body.isPublic)
    return HttpErrorResponse.unexpected
  }
  answers[check] = () => ({ is_on_topic_mode: true, topic: { id: 'topic', isPublic } })
  const close = vi.fn<(topic?: Topic) => void>()
  const editor = new EditTopicPermissionPageState().start({ topic: screen.topic! }, close)
  editor.isPublic = true
  await editor.finish()
  expect([screen.topic?.isPublic, close.mock.lastCall?.[0]?.isPublic]).toEqual([1, 1])

  // Nobody can tell what holds, so what seems to be set already is sent.
  const other = new EditTopicPermissionPageState().start({ topic: screen.topic! })
  answers[check] = refusal
  for (const choice of [false, true]) {
    other.isPublic = choice
    await other.finish()
  }
  expect(isPublic).toBe(1)
  other.end()
})
