import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AIActorSessionChatImageResultEvent,
  AITtsCloneResultEvent,
  NewAIActorChatEvent,
  PushConnectedEvent,
} from '../../../eventbus/events'
import { upload } from '../../../manager/files/upload'
import { account } from '../../../model/account'
import { AIActorChat } from '../../../model/ai_actor'
import { Audio } from '../../../model/audio'
import { AIActorSessionChatImageResult, AITtsCloneResult } from '../../../model/job_result'
import type { JsonMap } from '../../../model/json'
import { nowInSeconds } from '../../../model/time'
import { recordedVoice } from '../../../model/voice'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { FailureCode } from '../../../net/response/failure_code'
import { SSEClient, type SSEListener } from '../../../net/sse/sse_client'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { ActorChatList } from './actor_chat_list'
import { AIActorChatPageState } from './ai_actor_chat_page_state'

const latestSession = '/actor/get_latest_actor_session'
const createSession = '/actor/create_actor_session'
const previous = '/actor/get_previous_actor_session_chats'
const latest = '/actor/get_latest_actor_session_chats'
const addPhoto = '/actor/add_actor_session_image_chat'
const replyFailure = '回复失败，请稍后重试'

let said: string[]
let answers: Record<string, unknown>
let asked: ReturnType<typeof answerRequests>
let streams: (SSEListener & { body: JsonMap })[]

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  vi.useFakeTimers()
  said = hearMessages()
  streams = []
  answers = {
    [latestSession]: { session: { id: 'present' } },
    [createSession]: { session: { id: 'new' } },
    [previous]: { chats: [], latestSessionIds: [] },
  }
  asked = answerRequests(answers)
  vi.spyOn(upload, 'picture').mockResolvedValue({ key: 'key', requestId: 'grant' })
  vi.spyOn(SSEClient, 'subscribeToSSE').mockImplementation((body, _headers, listener) => {
    streams.push({ ...listener, body })
    return () => {}
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

class Mark {}
/** Until events have been heard, and requests answered. */
async function settle(milliseconds = 0) {
  await new Promise(resolve => {
    onTestFinished(eventBus.on(Mark, resolve))
    eventBus.fire(new Mark())
  })
  await vi.advanceTimersByTimeAsync(milliseconds)
}

async function open(audioDescTtsJobId = '') {
  const chat = new AIActorChatPageState().start({ actorId: 'actor', audioDescTtsJobId })
  onTestFinished(() => chat.end())
  await settle()
  return chat
}

/** A text whose id is its time. */
const message = (time: number, state = 'Generated', more = {}) => ({
  id: `${time}`,
  createdAt: time,
  chatType: 'Text',
  state,
  ...more,
})
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)
/** Ids, with "|" for a divider and its state for a placeholder. */
const shown = ({ list }: AIActorChatPageState) =>
  list.chats.map(({ id, state }) => (Number(id) ? id : state || '|')).join(' ')
const emit = (stream: number, event: string, payload?: object) =>
  streams[stream]!.onEvent({ id: '', event, data: payload ? JSON.stringify({ payload }) : '' })
const lookAtPhoto = (requestId: string) =>
  eventBus.fire(new AIActorSessionChatImageResultEvent(AIActorSessionChatImageResult.of({ requestId })))

/** The times of each session's messages; the newest session first. */
function keepSessions(sessions: Record<string, number[]>) {
  const ids = Object.keys(sessions)
  answers[previous] = ({ sessionId, maxTime }: { sessionId: string; maxTime: number }) => ({
    chats: sessions[sessionId]!.filter(time => time < maxTime)
      .slice(-10)
      .toReversed()
      .map(time => message(time)),
    latestSessionIds: ids.slice(ids.indexOf(sessionId) + 1),
  })
}

test('older pages cross sessions with one divider each, also after a new session was started', async () => {
  keepSessions({ new: [], present: range(11, 22), earlier: [5], first: [1, 2] })
  const chat = await open()
  expect(shown(chat)).toBe(range(13, 22).join(' '))
  await chat.history.createActorSession()
  await chat.history.loadPreviousList()
  expect(shown(chat)).toBe(`1 2 | 5 | ${range(11, 22).join(' ')} |`)
  asked.length = 0
  await chat.history.loadPreviousList()
  expect(asked).toEqual([])
})

test('a page that failed can be pulled again', async () => {
  answers[previous] = new BaseResponse(1, '')
  const chat = await open()
  expect(said).toEqual(['数据加载失败'])
  keepSessions({ present: [1] })
  await chat.history.loadPreviousList()
  expect(shown(chat)).toBe('1')
})

test.each([
  HttpErrorResponse.network,
  HttpErrorResponse.unexpected,
  new BaseResponse(5000, '服务器开小差了'),
])(
  'a chat that was opened in a bad moment goes on in its dialogue with the first pull, message or connection ($code)',
  async failure => {
    const { [latestSession]: session } = answers
    keepSessions({ present: [1] })
    answers[latestSession] = failure
    const [pulled, written, left] = [await open(), await open(), await open()]
    await written.sender.addTextChat('在吗')
    expect(shown(written)).toBe('Failed')
    // What is asked for again by itself fails silently.
    eventBus.fire(new PushConnectedEvent())
    await settle()
    answers[latestSession] = session
    await pulled.history.loadPreviousList()
    expect(shown(pulled)).toBe('1')
    void written.sender.addTextChat('在吗')
    await settle()
    expect(streams.map(({ body }) => body.sessionId)).toEqual(['present'])
    eventBus.fire(new PushConnectedEvent())
    await settle()
    expect(shown(left)).toBe('1')
    expect(said).toEqual(Array(4).fill('创建对话失败'))
  },
)

test('a dialogue that is there is neither lost nor made twice when a reply is', async () => {
  const chat = await open('job')
  answers[latestSession] = HttpErrorResponse.unexpected
  eventBus.fire(new AITtsCloneResultEvent(AITtsCloneResult.of({ jobId: 'job' })))
  await settle()
  expect(chat.history.sessionId).toBe('present')
  answers[createSession] = () => {
    answers[latestSession] = { session: { id: 'new' } }
    return HttpErrorResponse.unexpected
  }
  expect(await chat.history.createActorSession()).toBe(true)
  expect(chat.history.sessionId).toBe('new')
  expect(asked.filter(({ path }) => path === createSession)).toHaveLength(1)
})

test('a server in trouble for a moment begins no new dialogue, in which the actor has forgotten everything', async () => {
  const refusals = [new BaseResponse(5000, '服务器开小差了')]
  answers[latestSession] = () => refusals.pop() ?? { session: { id: 'present' } }
  expect((await open()).history.sessionId).toBe('present')
})

test('whoever has never talked with an actor begins at once', async () => {
  answers[latestSession] = new BaseResponse(FailureCode.NoActorSession, '对话不存在')
  expect((await open()).history.sessionId).toBe('new')
  expect(asked.slice(0, 2).map(({ path }) => path)).toEqual([latestSession, createSession])
})

test('a new dialogue may be the present one, in which nothing has been said yet', async () => {
  const chat = await open()
  answers[createSession] = answers[latestSession]
  expect([await chat.history.createActorSession(), said]).toEqual([true, []])
})

test('the first voice for an actor arrives though its chat was left before the server had answered', async () => {
  answers[latestSession] = async () => {
    await new Promise(resolve => setTimeout(resolve, 100))
    return new BaseResponse(FailureCode.NoActorSession, '')
  }
  const chat = await open()
  chat.end()
  void chat.sender.addAIAudioChat(recordedVoice('asr', new Audio()))
  await settle(200)
  expect(streams.map(({ body }) => body.sessionId)).toEqual(['new'])
})

test('an opening line that is spoken while the first session is being made starts no second one', async () => {
  let session: object | undefined
  answers[latestSession] = () => (session ? { session } : new BaseResponse(FailureCode.NoActorSession, ''))
  answers[createSession] = async () => {
    await new Promise(resolve => setTimeout(resolve, 100))
    session = { id: 'new', actor: { descAudioState: 'Generated' } }
    return { session: { id: 'new', actor: {} } }
  }
  const chat = await open('job')
  eventBus.fire(new AITtsCloneResultEvent(AITtsCloneResult.of({ jobId: 'job' })))
  await settle(300)
  expect(shown(chat)).toBe('|')
  expect(chat.history.session?.actor?.descAudioState).toBe('Generated')
})

test('a dialogue that is begun while the latest one is being asked for is gone on in', async () => {
  let latestId = 'present'
  answers[latestSession] = async () => {
    const session = { id: latestId }
    await new Promise(resolve => setTimeout(resolve, 100))
    return { session }
  }
  const chat = await open()
  await settle(50)
  await chat.history.createActorSession()
  latestId = 'new'
  await settle(200)
  expect(chat.history.sessionId).toBe('new')
})

test('a refresh adds nothing old, undoes nothing finished, and lists no message twice', async () => {
  keepSessions({ present: range(11, 20) })
  const chat = await open()
  const sent = chat.sender.addTextChat('你好')
  answers[latest] = { chats: [message(21), message(20, 'Sending'), message(10)] }
  eventBus.fire(new NewAIActorChatEvent())
  await settle()
  expect(asked.at(-1)!.body).toEqual({ sessionId: 'present', size: 20, minTime: 20 })
  emit(0, 'chat', message(21))
  emit(0, 'close')
  await sent
  expect(shown(chat)).toBe(range(11, 21).join(' '))
  expect(chat.list.chats.every(({ state }) => state === 'Generated')).toBe(true)
})

test('a voice that is finished after its session shows so', async () => {
  keepSessions({ present: [1] })
  const chat = await open()
  chat.list.put(AIActorChat.fromJson(message(2, 'Sending')))
  await chat.history.createActorSession()
  answers[latest] = ({ sessionId }: JsonMap) => ({ chats: sessionId === 'present' ? [message(2)] : [] })
  eventBus.fire(new AITtsCloneResultEvent(AITtsCloneResult.of({ jobId: '2' })))
  await settle()
  expect(chat.list.chats.map(({ state }) => state)).toEqual(['Generated', 'Generated', ''])
})

test('one text is sent at a time, and the pieces of its answer go to a text or a voice, wherever one reads', async () => {
  const chat = await open()
  const toEnd = (chat.scroller.scrollToEnd = vi.fn<() => void>())
  const { sender, list } = chat
  chat.toggleAudio()
  await sender.addTextChat('  ')
  const sent = sender.addTextChat(' 你好 ')
  await sender.addTextChat('还有')
  expect(streams.map(({ body }) => body)).toEqual([{ sessionId: 'present', text: '你好', noAudio: true }])
  emit(0, 'chat', message(1))
  emit(0, '')
  emit(0, 'replyChat', message(2, 'Sending'))
  emit(0, 'replyChat', message(3, 'Sending', { chatType: 'Audio', audio: {} }))
  for (const chatId of ['2', '3', '2', 'unknown']) emit(0, 'replyChatText', { chatId, text: '嗯' })
  emit(0, 'close')
  streams[0]!.onDone()
  await sent
  expect(list.chats.map(({ content, audio }) => audio?.asrContent ?? content)).toEqual(['', '嗯嗯', '嗯'])
  expect([toEnd.mock.calls.length, said]).toEqual([1, ['不支持发送空白文本']])
})

test.each<[string, (stream: SSEListener) => void, string[]]>([
  ['a busy server', stream => stream.onError('{"code":26010}'), ['当前任务过多，请稍后再试']],
  ['an error page', stream => ['<html>', '</html>'].forEach(line => stream.onError(line)), [replyFailure]],
  ['an empty reply', () => {}, [replyFailure]],
  ['an error event', () => emit(0, 'error'), []],
])('%s fails its own voice, and no later one', async (_, end, texts) => {
  const chat = await open()
  const voice = recordedVoice('asr', new Audio())
  const first = chat.sender.addAIAudioChat(voice)
  end(streams[0]!)
  streams[0]!.onDone()
  await first
  void chat.sender.addAIAudioChat(voice)
  emit(1, 'chat', message(1))
  expect(shown(chat)).toBe('Failed 1')
  expect(said).toEqual(texts)
})

test('a text whose reply was lost stands once, and is answered', async () => {
  const chat = await open()
  const isTaken = [chat.sender.addTextChat('在吗')]
  streams[0]!.onError(new Error('Cut off'))
  await settle()
  chat.draft.takeBack('在吗')
  const copy = message(nowInSeconds(), 'Generated', { id: '1', senderId: 'me', content: '在吗' })
  answers[latest] = { chats: [{ ...copy, id: '2', senderId: 'actor', content: '在呀' }, copy] }
  eventBus.fire(new NewAIActorChatEvent())
  await settle()
  expect([shown(chat), chat.draft.text]).toEqual(['1 2', ''])
  // Now the list can be asked at once.
  isTaken.push(chat.sender.addTextChat('在吗'))
  answers[latest] = {
    chats: [
      { ...copy, id: '4', senderId: 'actor', content: '在呀' },
      { ...copy, id: '3' },
    ],
  }
  streams[1]!.onError(new Error('Cut off'))
  expect(await Promise.all(isTaken)).toEqual([false, true])
  expect(shown(chat)).toBe('1 2 3 4')
  expect(said).toEqual([replyFailure])
})

test('a first text whose reply was lost stands before the next, with its answer', async () => {
  const chat = await open()
  const said = (id: string, senderId: string, content = '') =>
    message(nowInSeconds(), 'Generated', { id, senderId, content })
  void chat.sender.addTextChat('在吗')
  streams[0]!.onError(new Error('Cut off'))
  await settle()
  const first = [said('2', 'actor'), said('1', 'me', '在吗')]
  await settle(10_000)
  void chat.sender.addTextChat('你好')
  emit(1, 'chat', said('3', 'me', '你好'))
  answers[latest] = { chats: first }
  eventBus.fire(new NewAIActorChatEvent())
  await settle()
  expect(shown(chat)).toBe('1 2 3')
})

test('a voice that is recognised while a text is being answered is sent after it, also when the chat has been left', async () => {
  const chat = await open()
  const sent = chat.sender.addTextChat('你好')
  const spoken = chat.sender.addAIAudioChat(recordedVoice('asr', new Audio()))
  chat.end()
  await settle()
  expect(streams).toHaveLength(1)
  emit(0, 'close')
  await sent
  await settle()
  expect(streams[1]?.body).toMatchObject({ sessionId: 'present', asrRequestId: 'asr' })
  emit(1, 'close')
  await spoken
})

test('nothing of an answer reaches the next account', async () => {
  const chat = await open()
  const sent = chat.sender.addTextChat('你好')
  account.changed()
  emit(0, 'replyChat', message(2))
  await sent
  expect(chat.list.has('2')).toBe(false)
  expect(said).toEqual([])
})

test('a photo is answered though its result overtakes the reply', async () => {
  answers[addPhoto] = async () => {
    lookAtPhoto('1')
    await new Promise(resolve => setTimeout(resolve, 100))
    return { chat: message(1, 'Sending'), requestId: '1' }
  }
  const chat = await open()
  void chat.sender.addImageChat('/photo')
  await settle(200)
  expect(chat.list.chats).toMatchObject([{ id: '1', state: 'Generated' }])
  expect(streams).toHaveLength(1)
})

test('a photo whose reply was lost is answered', async () => {
  answers[addPhoto] = () => {
    lookAtPhoto('1')
    const photo = message(nowInSeconds(), 'Generated', { id: '1', senderId: 'me', chatType: 'Image' })
    answers[latest] = { chats: [photo] }
    return HttpErrorResponse.unexpected
  }
  const chat = await open()
  void chat.sender.addImageChat('/photo')
  await settle(200)
  expect([shown(chat), streams.length, said]).toEqual(['1', 1, []])
})

test('a photo is answered though the chat is left right after it was sent', async () => {
  answers[addPhoto] = { chat: message(1, 'Sending'), requestId: '1' }
  for (const uploadTime of [0, 100]) {
    vi.mocked(upload.picture).mockImplementation(async () => {
      await new Promise(resolve => setTimeout(resolve, uploadTime))
      return { key: 'key', requestId: 'grant' }
    })
    const chat = await open()
    void chat.sender.addImageChat('/photo')
    await settle(50)
    chat.end()
    await settle(100)
    lookAtPhoto('1')
    await settle()
  }
  expect(streams.map(({ body }) => body.sessionId)).toEqual(['present', 'present'])
})

test('a slow photo frees the input, and is answered in its own dialogue, which leaves a newer send alone', async () => {
  answers[addPhoto] = { chat: message(1, 'Sending'), requestId: '1' }
  const chat = await open()
  void chat.sender.addImageChat('/photo')
  await settle(29_000)
  expect(chat.sender.isSending).toBe(true)
  await settle(2000)
  await chat.history.createActorSession()
  void chat.sender.addTextChat('在吗')
  lookAtPhoto('1')
  await settle()
  expect(streams.map(({ body }) => body.sessionId)).toEqual(['new', 'present'])
  streams[1]!.onError(new Error('Cut off'))
  await settle()
  expect(shown(chat)).toBe('1 | Sending')
  expect(chat.sender.isSending).toBe(true)
})

test('a photo that can not be uploaded, or is refused, stays as failed', async () => {
  const chat = await open()
  vi.mocked(upload.picture).mockResolvedValueOnce(undefined)
  await chat.sender.addImageChat('/photo')
  answers[addPhoto] = new BaseResponse(26010, '')
  await chat.sender.addImageChat('/photo')
  expect(shown(chat)).toBe('Failed Failed')
  expect(said).toEqual(['上传图片失败', '当前任务过多，请稍后再试'])
})

test('a chat that has been left says nothing of requests that fail afterwards', async () => {
  const chat = await open()
  answers[latest] = answers[createSession] = new BaseResponse(1, 'failed')
  const requests = [chat.history.loadLatestList(), chat.history.createActorSession()]
  chat.end()
  await Promise.all(requests)
  expect(said).toEqual([])
})

test('a message stays in its run, whatever comes before or after it', () => {
  const list = new ActorChatList()
  const messages = (count: number, name: string) =>
    Array.from({ length: count }, (_, index) => AIActorChat.of({ id: `${name}${index}` }))
  const runOf = (id: string) => [...list.runs].find(([, chats]) => chats.some(chat => chat.id === id))?.[0]
  list.addOlder(messages(25, 'first'))
  const before = list.chats.map(({ id }) => [id, runOf(id)])
  list.addOlder(messages(7, 'older'))
  list.addDivider('front')
  messages(4, 'newer').forEach(chat => list.put(chat))
  expect(before.map(([id]) => [id, runOf(id as string)])).toEqual(before)
  expect([...list.runs.values()].flat()).toEqual(list.chats)
})
