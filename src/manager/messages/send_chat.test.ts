import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../../cache/conversations/chat_cache'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { getDb } from '../../cache/database/open_database'
import { SessionCache } from '../../cache/conversations/session_cache'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { Audio } from '../../model/audio'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { nowInSeconds } from '../../model/time'
import { spokenVoice } from '../../model/voice'
import { HttpErrorResponse } from '../../net/network'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { play, useOwnClock } from '../../testing/clock'
import { storedChats, toLi, withLi } from '../../testing/conversation'
import { hearMessages } from '../../testing/messages'
import { DirectoryInfo } from '../../utils/directory_info'
import { pause } from '../../utils/pause'
import { addAIAudioChat, addImageChat, addImageChats, addTextChat, addVideoChat } from './send_chat'
import { confirmMessage, newMessage, sendMessage } from './sending'
import { isBeingSent } from './under_way'

let phone: MemoryPhone
let said: string[]
let shown: ChatRow[]
let asked: ReturnType<typeof answerRequests>

const show = (row: ChatRow) => void shown.push(row)
const answer = (method: string, reply: (args: Record<string, string>) => unknown) =>
  phone.methods.set(`quorbel/oss ${method}`, args => reply(args as Record<string, string>))
const write = (path: string) => phone.files.write(path, new Uint8Array(1)).then(() => true)
const cachedFiles = async () => (await phone.files.list(DirectoryInfo.mCachePath)).map(({ path }) => path)
const states = async () => (await ChatCache.getChatsBefore('li', undefined, 10)).map(({ state }) => state)

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
  said = hearMessages()
  shown = []
  let copies = 0
  const copy = () => ({ chat: toLi(`copy ${++copies}`).toJson() })
  asked = answerRequests({
    '/user/get_publish_permission': { requestId: 'r', basePath: 'base', token: {} },
    ...Object.fromEntries(
      ['text', 'ai_audio', 'image', 'video'].map(kind => [`/chat/add_${kind}_chat`, copy]),
    ),
  })
  answer('getResizedImage', ({ outputPath }) => write(outputPath!))
  answer('getVideoCover', ({ coverPath }) => write(coverPath!))
  answer('getImageInfo', () => ({ width: 4, height: 3, size: 9 }))
  answer('getVideoInfo', () => ({ width: 4, height: 3, size: 9, duration: 5, frameCount: 2 }))
  for (const method of ['putChatImage', 'putChatVideo']) answer(method, () => true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a reply that is given up changes nothing for a message that the server has told of itself', async () => {
  useOwnClock()
  let giveUp = () => {}
  const waiting = new Promise(resolve => (giveUp = () => resolve(HttpErrorResponse.unexpected)))
  asked = answerRequests({
    '/user/get_publish_permission': { requestId: 'r' },
    '/chat/add_text_chat': () => waiting,
  })
  const sending = addTextChat(withLi(), '你好', show)
  await play(confirmMessage(toLi('copy', { content: '你好', createdAt: Date.now() / 1000 })))
  expect(await states()).toEqual([ChatDataState.Sent])
  giveUp()
  await sending
  expect([await states(), shown[0]!.state, said]).toEqual([[ChatDataState.Sent], ChatDataState.Sending, []])
})

test('a text that waited for hours while the phone slept counts as sent, though its reply was lost', async () => {
  answerRequests({ '/user/get_publish_permission': HttpErrorResponse.unexpected })
  await addTextChat(withLi(), '你好', show)
  expect(await states()).toEqual([ChatDataState.Failed])
  await confirmMessage(toLi('copy', { content: '你好', createdAt: nowInSeconds() + 3 * 3600 }))
  expect(await states()).toEqual([ChatDataState.Sent])
})

test('a message that is deleted while it is being sent doesn’t come back with the reply', async () => {
  let reply = () => {}
  const waiting = new Promise<void>(resolve => (reply = resolve))
  asked = answerRequests({
    '/user/get_publish_permission': { requestId: 'r' },
    '/chat/add_text_chat': () => waiting.then(() => ({ chat: toLi('copy').toJson() })),
  })
  const sending = addTextChat(withLi(), '你好', show)
  await expect.poll(() => shown).toHaveLength(1)
  await ChatCache.deleteChats('li', [shown[0]!.chat.id])
  reply()
  await sending
  expect([await states(), said]).toEqual([[], []])

  // Nor is another one taken for it, when the server tells of it.
  phone.setOnline(false)
  await addTextChat(withLi(), '你好', show)
  await confirmMessage(toLi('copy', { content: '你好', createdAt: nowInSeconds() }))
  expect(await states()).toEqual([ChatDataState.Failed])
})

test('texts are sent in the order of their writing, and wait for no picture that is being uploaded', async () => {
  let arrive = (_hasArrived: boolean) => {}
  answer('putChatImage', () => new Promise<boolean>(resolve => (arrive = resolve)))
  const picture = addImageChat(withLi(), '/photo', show)
  await expect.poll(() => asked).toHaveLength(1)

  const grants = [100, 0].map(pause)
  asked = answerRequests({
    '/user/get_publish_permission': () => grants.shift()!.then(() => ({ requestId: 'r' })),
    '/chat/add_text_chat': ({ text }: { text: string }) => ({ chat: toLi(text).toJson() }),
    '/chat/add_image_chat': { chat: toLi('picture').toJson() },
  })
  await Promise.all(['一', '二'].map(text => addTextChat(withLi(), text, show)))
  arrive(true)
  await picture
  const sent = asked.filter(({ path }) => path.startsWith('/chat/'))
  expect(sent.map(({ body }) => body.text)).toEqual(['一', '二', undefined])
})

test('a reply that never comes doesn’t hold up the next texts for as long as it is waited for', async () => {
  useOwnClock()
  asked = answerRequests({
    '/user/get_publish_permission': { requestId: 'r' },
    '/chat/add_text_chat': ({ text }: { text: string }) =>
      text === '一' ? new Promise(() => {}) : { chat: toLi(text).toJson() },
  })
  const start = Date.now()
  void addTextChat(withLi(), '一', show)
  await play(addTextChat(withLi(), '二', show))
  expect([await states(), (Date.now() - start) / 1000]).toEqual([
    [ChatDataState.Sending, ChatDataState.Sent],
    10,
  ])
})

test('of two voices that say the same, none counts as failed because the first one’s reply was lost', async () => {
  useOwnClock()
  const audio = Audio.of({ audioPath: 'd/v', asrContent: '好的', duration: 9 })
  const pushes: Promise<void>[] = []
  asked = answerRequests({
    '/chat/add_ai_audio_chat': async () => {
      const fields = {
        chatType: ChatType.Audio,
        content: '',
        audio: audio.toJson(),
        createdAt: nowInSeconds(),
      }
      const copy = toLi(`copy ${pushes.length + 1}`, fields)
      pushes.push(pause(100).then(() => confirmMessage(copy)))
      if (pushes.length > 1) return { chat: copy.toJson() }
      await pause(30_000)
      return HttpErrorResponse.unexpected
    },
  })
  const voice = spokenVoice('job', audio, new Map())
  await play(Promise.all([1, 2].map(() => addAIAudioChat(withLi(), voice, show))))
  await play(Promise.all(pushes))
  expect(await states()).toEqual([ChatDataState.Sent, ChatDataState.Sent])
})

test('no cleaning takes a photo that was chosen and waits for its turn', async () => {
  let arrive = (_hasArrived: boolean) => {}
  answer('putChatImage', () => new Promise<boolean>(resolve => (arrive = resolve)))
  const sending = addImageChats(withLi(), ['/first', '/second'], show)
  await expect.poll(() => shown).toHaveLength(1)
  expect(await ChatCache.getUnsentFiles()).toContain('/second')
  answer('putChatImage', () => true)
  arrive(true)
  await sending
  expect([...(await ChatCache.getUnsentFiles())]).toEqual([])
})

test('after a sign-out nothing of it counts as being sent', async () => {
  void sendMessage(newMessage(withLi(), ChatType.Video, {}), () => new Promise(() => {}))
  await expect.poll(states).toEqual([ChatDataState.Sending])
  const { chat } = (await storedChats('li'))[0]!
  expect(isBeingSent(chat.id)).toBe(true)
  await signIn('me')
  expect(isBeingSent(chat.id)).toBe(false)
})

test('what is still being uploaded at a sign-out isn’t sent by the next account, and can be seen later', async () => {
  answer('putChatImage', async () => {
    await signIn('other')
    return true
  })
  await addImageChat(withLi(), '/photo', show)
  expect(asked.map(({ path }) => path)).toEqual(['/user/get_publish_permission'])
  expect(await cachedFiles()).toHaveLength(1)
})

test('the server’s news of a photo is about that photo, not about another of the same camera', async () => {
  phone.setOnline(false)
  for (const size of [1000, 2000]) {
    answer('getImageInfo', () => ({ width: 4, height: 3, size }))
    await addImageChat(withLi(), `/${size}`, show)
  }
  const image = { width: 4, height: 3, size: 1000 }
  await confirmMessage(
    toLi('copy', { chatType: ChatType.Image, content: '', image, createdAt: nowInSeconds() }),
  )
  const chats = await storedChats('li')
  expect(chats.map(({ chat, state }) => [chat.image!.size, state])).toEqual([
    [1000, ChatDataState.Sent],
    [2000, ChatDataState.Failed],
  ])
  const failed = chats[1]!.chat.image!.thumbnailPath
  expect(await cachedFiles()).toEqual([DirectoryInfo.objectCacheFilePath(failed)])
})

/** Until then the phone takes the app's database away, and each answer is lost. */
function freeze(milliseconds: number) {
  const database = getDb()
  const run = database.run.bind(database)
  const frozen = vi.spyOn(database, 'run').mockImplementation(async statements => {
    await run(statements)
    throw new DOMException('Stopped', 'AbortError')
  })
  setTimeout(() => frozen.mockRestore(), milliseconds)
}

test.each([
  ['stored', 0, ChatDataState.Sent],
  ['accepted', 0, ChatDataState.Sent],
  ['refused', 6031, ChatDataState.Failed],
])(
  'a text that is being %s when the phone freezes the app ends as it should',
  async (moment, code, state) => {
    useOwnClock()
    const reply = code ? new BaseResponse(code, '消息已被对方拒收') : { chat: toLi('copy').toJson() }
    answerRequests({
      '/user/get_publish_permission': { requestId: 'r' },
      '/chat/add_text_chat': () => {
        if (moment !== 'stored') freeze(3000)
        return reply
      },
    })
    if (moment === 'stored') freeze(3000)
    await play(addTextChat(withLi(), '你好', show))
    expect([await states(), shown.length, said]).toEqual([[state], 1, code ? ['消息已被对方拒收'] : []])
  },
)

test('a message written while the clock was a day ahead doesn’t pass that day on to the next ones', () => {
  useOwnClock()
  const now = Date.now()
  vi.setSystemTime(now + 24 * 3600 * 1000)
  const early = newMessage(withLi(), ChatType.Text, {})
  vi.setSystemTime(now)
  const next = newMessage(withLi(), ChatType.Text, {})
  expect(next.chat.createdAt).toBe(Math.floor(now / 1000))
  expect(next.chat.id).not.toBe(early.chat.id)
})

test('a conversation stands in the list where its sent message does, however the phone’s clock is off', async () => {
  const serverTime = 2_000_000_000
  asked = answerRequests({
    '/user/get_publish_permission': { requestId: 'r' },
    '/chat/add_text_chat': { chat: toLi('copy', { createdAt: serverTime }).toJson() },
  })
  await addTextChat(withLi(), '你好', show)
  expect(await SessionCache.getSessions()).toMatchObject([{ sessionId: 'li', updatedAt: serverTime }])
})

test('a text goes without the blanks around it, and blanks alone don’t go', async () => {
  await addTextChat(withLi(), ' \n ', show)
  await addTextChat(withLi(), ' 你好 ', show)
  expect([said, shown.length, asked.at(-1)!.body.text]).toEqual([['不支持发送空白文本'], 1, '你好'])
})

test('a voice mentions only those whom it names', async () => {
  const picked = new Map(Object.entries({ a: '张三', b: '张三丰' }))
  await addAIAudioChat(
    withLi(),
    spokenVoice('job', Audio.of({ audioPath: 'd/v', asrContent: '@张三丰 早' }), picked),
    show,
  )
  expect(asked[0]!.body).toMatchObject({ ttsCloneRequestId: 'job' })
  expect([asked[0]!.body.atUsers, shown[0]!.chat.atUsers]).toEqual([{ b: '张三丰' }, '{"b":"张三丰"}'])
})

test('the pictures of one pick keep its order, whichever is ready first', async () => {
  const slowly = async (path: string) => {
    if (path.startsWith('/first')) await pause(100)
    return true
  }
  answer(
    'getResizedImage',
    async ({ imagePath, outputPath }) => (await slowly(imagePath!)) && write(outputPath!),
  )
  answer('getImageInfo', ({ imagePath }) => ({ width: imagePath === '/first' ? 1 : 2, height: 3, size: 9 }))
  answer('putChatImage', ({ imagePath }) => slowly(imagePath!))
  await addImageChats(withLi(), ['/first', '/second'], show)
  expect(shown.map(({ chat }) => chat.image?.largePath)).toEqual(['/first', '/second'])
  const made = asked.filter(({ path }) => path === '/chat/add_image_chat')
  expect(made.map(({ body }) => body.image)).toMatchObject([{ width: 1 }, { width: 2 }])
})

test.each([
  ['picture', addImageChat, 'ci', '发送图片失败'],
  ['video', addVideoChat, 'cvc', '视频封面读取失败'],
])('a %s leaves no file behind but the thumbnail of a failed message', async (_, add, folder, failure) => {
  await Promise.all([add(withLi(), '/one', show), add(withLi(), '/other', show)])
  expect([await states(), await cachedFiles()]).toEqual([[ChatDataState.Sent, ChatDataState.Sent], []])

  phone.setOnline(false)
  await add(withLi(), '/offline', show)
  const thumbnail = DirectoryInfo.objectCacheFilePath(`d/me/temp/${folder}_${shown[2]!.chat.id}/thumbnail`)
  expect([(await states())[0], await cachedFiles(), said]).toEqual([ChatDataState.Failed, [thumbnail], []])

  answer('getResizedImage', () => false)
  await add(withLi(), '/broken', show)
  expect([shown.length, await cachedFiles(), said]).toEqual([3, [thumbnail], [failure]])
})
