import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { ExceptionEvent, PushConnectedEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import { ChatType } from '../model/enum/chat_type'
import { AudioType, ObjectType, OSSPutType, SessionType } from '../model/enum/enums'
import { Language } from '../model/enum/named_enums'
import { FormatError } from '../model/json'
import { DeviceInfo } from '../utils/device_info'
import { decryptByAES } from '../utils/encrypt'
import { PreferenceData } from '../utils/preferences'
import { useOwnClock } from '../testing/clock'
import { FakeServer } from '../testing/fake_server'
import { eventsDelivered } from '../testing/waiting'
import { HttpApi } from './http_api'
import { BaseResponse } from './response/base_response'

let server: FakeServer

beforeEach(() => {
  installPhone(new MemoryPhone())
  PreferenceData.saveToken('secret')
  server = new FakeServer()
})

const conversation = { sessionId: 'g1', sessionType: SessionType.Group }
const nobody = new Map<string, string>()
const noVoice = {
  asrRequestId: '',
  ttsCloneRequestId: '',
  modelId: '',
  modelType: 0,
  speakerId: '',
  commonAudioId: '',
  audioType: 0,
}

test.each<[string, () => Promise<unknown>, string, object]>([
  [
    'a text message mentions nobody by itself',
    () => HttpApi.addChat(ChatType.Text, { ...conversation, text: '你好', requestId: 'r1' }),
    '/chat/add_text_chat',
    { sessionId: 'g1', sessionType: 2, atUsers: {}, text: '你好', requestId: 'r1' },
  ],
  [
    'a picture goes its own way',
    () =>
      HttpApi.addChat(ChatType.Image, { ...conversation, image: { imagePath: 'k/image' }, requestId: 'r1' }),
    '/chat/add_image_chat',
    { sessionId: 'g1', sessionType: 2, image: { imagePath: 'k/image' }, requestId: 'r1' },
  ],
  [
    'a condition says whether it is kept in step',
    () => HttpApi.addChat(ChatType.Condition, conversation),
    '/chat/add_condition_chat',
    { sessionId: 'g1', sessionType: 2, autoSync: 1 },
  ],
  [
    'a recording leaves the keys of AI voices empty',
    () =>
      HttpApi.addAIAudioChat({
        ...conversation,
        audioType: AudioType.Raw,
        asrRequestId: 'a1',
        atUsers: new Map([['u1', '张三']]),
      }),
    '/chat/add_ai_audio_chat',
    {
      audioType: 1,
      sessionId: 'g1',
      sessionType: 2,
      modelId: '',
      modelType: 0,
      speakerId: '',
      asrRequestId: 'a1',
      ttsCloneRequestId: '',
      commonAudioId: '',
      atUsers: { u1: '张三' },
    },
  ],
  [
    'a post without a voice says so',
    () =>
      HttpApi.addAIMedia({
        video: {},
        albumPath: 'k/album',
        albumCount: 2,
        atUsers: nobody,
        requestId: 'r1',
      }),
    '/media/add_ai_media',
    {
      video: {},
      ...noVoice,
      albumPath: 'k/album',
      albumCount: 2,
      permissionType: 1,
      permissionUserIds: [],
      atUsers: {},
      requestId: 'r1',
    },
  ],
  [
    'yes is 1 for conversations',
    () => HttpApi.setChatSessionTop({ sessionId: 'g1', top: true }),
    '/chat_setting/set_top',
    { sessionId: 'g1', top: 1 },
  ],
  [
    'yes is true for AI voices',
    () => HttpApi.setSpeakerIsPublic({ modelId: 'm1', speakerId: 's1', isPublic: true }),
    '/speaker/set_spk_is_public',
    { modelId: 'm1', speakerId: 's1', isPublic: true },
  ],
  [
    'a list starts with its first page',
    () => HttpApi.getBlacklist(),
    '/blacklist/get_blacklist',
    { lastScore: '', size: 20 },
  ],
])('%s', async (_, send, path, body) => {
  await send()
  expect(server.requests).toMatchObject([{ path, method: 'POST' }])
  expect(JSON.stringify(server.requests[0]!.body)).toBe(JSON.stringify(body))
})

test('a sign-in code is asked for with the account and the time, encrypted', async () => {
  await HttpApi.sendLoginEmail({ email: 'a@b.cn' })
  const [email, seconds] = decryptByAES(server.requests[0]!.body.data as string).split('#')
  expect(email).toBe('a@b.cn')
  expect(Math.abs(Number(seconds) - Date.now() / 1000)).toBeLessThan(2)
})

test('sign-ins and error reports describe the phone', async () => {
  await DeviceInfo.init()
  PreferenceData.deviceUUID.setVal('d1')
  const device = { platform: 'Android', uuid: 'd1', brand: '', name: 'Test phone', systemVersion: '34' }
  await HttpApi.emailLogin({ email: 'a@b.cn', verifyCode: '123456' })
  await HttpApi.addException({ content: 'Oops' })
  const [signIn, report] = server.requests.map(({ body }) => body)
  expect(signIn).toEqual({ email: 'a@b.cn', verifyCode: '123456', ...device })
  expect(report).toEqual({ content: 'Oops', version: '1.0.0', deviceInfo: JSON.stringify(device) })
})

test('a scanned address is asked as it stands, and strangers never see the token', async () => {
  server.answers['/group/g1'] = () => ({ objectType: 6, object: { profileId: 'p1' } })
  const reply = await HttpApi.getQRCodeResultByProfileUrl('https://elsewhere.example/group/g1')
  expect(reply).toMatchObject({ code: 0, objectType: 6, object: { profileId: 'p1' } })
  expect(server.requests).toMatchObject([{ method: 'GET' }])
  expect(server.requests[0]!.headers.has('authorization')).toBe(false)
})

test.each([
  ['a new token replaces the old one', { token: 'newer' }, 'newer'],
  ['a reply without a token leaves the user signed in', {}, 'secret'],
  ['a refusal leaves the token alone', new BaseResponse(3001, '登录过期', { token: 'newer' }), 'secret'],
])('%s', async (_, answer, token) => {
  server.answers['/user/auto_login'] = () => answer
  await HttpApi.autoLogin()
  expect(PreferenceData.getToken()).toBe(token)
})

test('a refusal comes back as it was sent', async () => {
  server.answers['/friend/add_friend'] = () => new BaseResponse(6001, '对方拒绝', 'why')
  const reply = await HttpApi.addFriend({ friendId: 'u1' })
  expect(reply).toEqual(new BaseResponse(6001, '对方拒绝', 'why'))
})

test('after a lost reply a change is asked for once more, unless a newer wish is out; nothing is made twice', async () => {
  const lost = () => {
    throw new TypeError('The reply was lost')
  }
  const conversations = ['lost once', 'lost twice', 'overtaken']
  const tries = new Map<unknown, number>()
  server.answers['/chat_setting/set_top'] = ({ sessionId, top }) => {
    const count = (tries.get(sessionId) ?? 0) + 1
    tries.set(sessionId, count)
    return top === 1 && (count === 1 || sessionId === 'lost twice') ? lost() : {}
  }
  server.answers['/chat_group/add'] = lost
  const changes = conversations.map(sessionId => HttpApi.setChatSessionTop({ sessionId, top: true }))
  const group = HttpApi.addChatGroup({ memberIds: ['u1'] })
  const newer = HttpApi.setChatSessionTop({ sessionId: 'overtaken', top: false })
  const codes = (await Promise.all([...changes, group, newer])).map(({ code }) => code)
  expect(codes).toEqual([0, 1001, 1001, 1001, 0])
  expect(conversations.map(id => tries.get(id))).toEqual([2, 2, 2])
  expect(server.requests.filter(({ path }) => path === '/chat_group/add')).toHaveLength(1)
})

const group = { chatGroupId: 'g', memberIds: ['u'] }
const comment = { objectId: 'c', objectType: ObjectType.MediaChat }
const [mine, hers] = ['mine', 'hers'].map(speakerId => ({ modelId: '', modelType: 0, speakerId }))

test.each([
  ['a member', () => HttpApi.removeChatGroupMembers(group), () => HttpApi.addChatGroupMembers(group)],
  ['a topic', () => HttpApi.startSessionTopic(conversation), () => HttpApi.stopSessionTopic(conversation)],
  ['a like', () => HttpApi.addLike(comment), () => HttpApi.deleteLike(comment)],
  [
    'a blocked person',
    () => HttpApi.addBlacklist({ userIds: ['u'] }),
    () => HttpApi.deleteBlacklist({ userId: 'u' }),
  ],
  ['the voice in use', () => HttpApi.useSpeaker(mine!), () => HttpApi.switchSpeaker(hers!)],
])('%s: a change whose reply was lost undoes no newer one', async (_, change, newer) => {
  const { fetch } = globalThis
  vi.stubGlobal('fetch', () => {
    vi.stubGlobal('fetch', fetch)
    return Promise.reject(new TypeError('The reply was lost'))
  })
  const older = change()
  await newer()
  expect([(await older).code, server.requests.length]).toEqual([1001, 1])
})

test('a question that hangs gives way to the next equal one, and shares its reply', async () => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  // Each connection is dead, until one isn't.
  const { fetch } = globalThis
  let open = 0
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    open++
    const answer = new Promise((_answer, fail) =>
      signal!.addEventListener('abort', () => fail(new TypeError('Given up'))),
    )
    return answer.finally(() => open--)
  })
  const ask = () => HttpApi.getMedia({ mediaId: 'post' })
  const asked = [HttpApi.getMedia({ mediaId: 'another' })]
  for (let time = 0; time < 5; time++) {
    asked.push(ask())
    await vi.advanceTimersByTimeAsync(2000)
  }
  // The other one, and those of the last three seconds.
  expect(open).toBe(3)
  vi.stubGlobal('fetch', fetch)
  await vi.advanceTimersByTimeAsync(1000)
  asked.push(ask())
  const codes = (await Promise.all(asked.slice(1))).map(({ code }) => code)
  expect([codes, server.requests.length]).toEqual([[0, 0, 0, 0, 0, 0], 1])
})

test.each([
  ['hangs on a dead connection is asked anew on the next', Infinity, 4],
  ['is only slow when there is another connection is answered as soon', 6000, 6],
  ['takes longer than any connection lasts is answered, too', 10_000, 14],
  [
    'is only slow is answered though the server refuses to answer it anew',
    6000,
    6,
    new BaseResponse(5000, ''),
  ],
])('a question that %s', async (_, delay, seconds, refusal?: BaseResponse) => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    await new Promise((answer, fail) => {
      request.signal!.addEventListener('abort', () => fail(new TypeError('Given up')))
      if (delay < Infinity) setTimeout(answer, delay)
    })
    return fetch(address, { ...request, signal: null })
  })
  const start = Date.now()
  const asked = HttpApi.getMedia({ mediaId: 'post' }).then(({ code }) => [code, Date.now() - start])
  for (let connection = 0; connection < 10; connection++) {
    await vi.advanceTimersByTimeAsync(4000)
    if (delay === Infinity) vi.stubGlobal('fetch', fetch)
    if (refusal) vi.stubGlobal('fetch', async () => Response.json(refusal))
    eventBus.fire(new PushConnectedEvent())
    await eventsDelivered()
  }
  expect(await asked).toEqual([0, 1000 * seconds])
})

test('a long reply is asked for again on a new push connection only once nothing more of it comes', async () => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  const { fetch } = globalThis
  let arriving!: ReadableStreamDefaultController
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    const start = (reply: typeof arriving) => {
      arriving = reply
      signal!.addEventListener('abort', () => reply.error(new TypeError('Given up')))
    }
    return new Response(new ReadableStream({ start }))
  })
  // A little more of the first reply comes before the second one, which is whole.
  server.answers['/friend/get_friends'] = async () => {
    arriving.enqueue(new Uint8Array(1))
    await eventsDelivered()
    return {}
  }
  const asked = HttpApi.getFriends()
  await vi.advanceTimersByTimeAsync(0)
  vi.stubGlobal('fetch', fetch)
  const requests: number[] = []
  for (const isArriving of [true, true, false]) {
    for (let second = 0; second < 4; second++) {
      await vi.advanceTimersByTimeAsync(1000)
      if (isArriving) arriving.enqueue(new Uint8Array(1))
    }
    await eventsDelivered()
    eventBus.fire(new PushConnectedEvent())
    await eventsDelivered()
    requests.push(server.requests.length)
  }
  expect(requests).toEqual([0, 0, 1])
  expect((await asked).code).toBe(0)
})

test('a recording is handed over though the next one was made before its request got lost', async () => {
  const asked: unknown[] = []
  server.answers['/voice/asr'] = ({ audioPath }) => {
    asked.push(audioPath)
    if (asked.length === 1) throw new TypeError('The request was lost')
    return { asrRequestId: 'job' }
  }
  const recording = { ossPutType: OSSPutType.ChatWithAudio, requestId: 'r', language: Language.ZH }
  const replies = await Promise.all(
    ['first', 'second'].map(audioPath => HttpApi.asr({ ...recording, audioPath })),
  )
  expect([asked, replies.map(({ code }) => code)]).toEqual([
    ['first', 'second', 'first'],
    [0, 0],
  ])
})

test('a status whose reply was lost doesn’t come back over a newer one with another voice', async () => {
  const asked: unknown[] = []
  server.answers['/status/set_ai'] = ({ condition }) => {
    asked.push(condition)
    if (condition === '忙') throw new TypeError('The reply was lost')
    return { status: { id: 's' } }
  }
  const older = HttpApi.setAIStatus({ condition: '忙', requestId: 'r1', asrRequestId: 'voice' })
  await Promise.all([older, HttpApi.setAIStatus({ condition: '闲', requestId: 'r2' })])
  expect(asked).toEqual(['忙', '闲'])
})

test('what is gone already counts as deleted', async () => {
  server.answers['/media/delete_media'] = () => new BaseResponse(6146, '动态已删除')
  expect(await HttpApi.deleteMedia({ mediaId: 'p' })).toMatchObject({ code: 0 })
})

test('a profile may come without a status and a stand-in', async () => {
  server.answers['/friend/get_user_profile'] = () => ({ user: { id: 'u1' }, isFriend: true, status: '' })
  const reply = await HttpApi.getUserProfile({ friendId: 'u1' })
  if (reply.code !== 0) throw new Error(reply.msg)
  expect([reply.user.id, reply.status, reply.aiStandInSetting]).toEqual(['u1', undefined, undefined])
  expect(reply.user).not.toBe(reply.user)
})

test('friends are listed under another name, and remarks are kept by id', async () => {
  server.answers['/friend/get_friends'] = () => ({
    users: [{ id: 'u1' }, { id: 'u2' }],
    remarks: { u2: '二哥' },
  })
  const reply = await HttpApi.getFriends()
  if (reply.code !== 0) throw new Error(reply.msg)
  expect(reply.friends.map(({ id }) => id)).toEqual(['u1', 'u2'])
  expect(reply.remarks).toEqual(new Map([['u2', '二哥']]))
})

test('a list leaves out what it can’t read, and reports it once', async () => {
  const reports: ExceptionEvent[] = []
  onTestFinished(eventBus.on(ExceptionEvent, event => void reports.push(event)))
  const user = { id: 'u1' }
  const medias = [{ id: 'nobody’s' }, { id: 'p1', user, albumPaths: [null] }, null, { id: 'p2', user }]
  server.answers['/media/get_friend_medias'] = () => ({ medias })
  const reply = await HttpApi.getFriendMedias()
  if (reply.code !== 0) throw new Error(reply.msg)
  const [post, ...others] = reply.medias
  expect([post?.id, ...others.map(({ id }) => id)]).toEqual(['p1', 'p2'])
  // It keeps its place, by which the others are named.
  expect(post?.albumPaths).toEqual([{ largePath: '', mediumPath: '', thumbnailPath: '' }])
  await eventsDelivered()
  expect(reports.map(({ content }) => content.split('\n')[0])).toEqual(['FormatError: user: missing'])
})

test('what a reply must have is missed only when it is read', async () => {
  server.answers['/topic/check_session_topic_mode'] = () => ({ isOnTopicMode: true, topic: null })
  const reply = await HttpApi.checkSessionTopicMode(conversation)
  if (reply.code !== 0) throw new Error(reply.msg)
  expect(reply.topic).toBeUndefined()
  expect(() => reply.isOnTopicMode).toThrow(FormatError)
})

test('a grant’s id and a cursor may come as numbers, and go back as texts', async () => {
  server.answers['/user/get_publish_permission'] = () => ({ basePath: 'd', requestId: 77 })
  server.answers['/media/get_friend_medias'] = () => ({ medias: [], lastScore: 1.5 })
  expect(await HttpApi.getPublishPermission({ ossPutTypes: [] })).toHaveProperty('requestId', '77')
  expect(await HttpApi.getFriendMedias({})).toHaveProperty('lastScore', '1.5')
})

test('a group brings its members along, also one with an odd name; only who has no id is left out', async () => {
  const members = [{ id: 'u1', name: '张三' }, { id: 'u2', name: 5 }, { id: 5 }]
  server.answers['/chat_group/get_detail'] = () => ({ chatGroup: { id: 'g1', memberIds: [], members } })
  const reply = await HttpApi.getChatGroupDetail({ chatGroupId: 'g1' })
  if (reply.code !== 0) throw new Error(reply.msg)
  expect(reply.chatGroup.memberIds).toEqual(['u1', 'u2'])
  expect(reply.chatGroup.members.map(({ name }) => name)).toEqual(['张三', ''])
})
