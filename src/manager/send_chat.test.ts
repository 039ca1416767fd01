import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatCache } from '../cache/chat_cache'
import type { ChatRow } from '../cache/chat_rows'
import { SessionCache } from '../cache/session_cache'
import type { MemoryPhone } from '../host/memory/memory_phone'
import { Audio } from '../model/audio'
import { ChatDataState } from '../model/chat_data'
import { spokenVoice } from '../model/voice'
import { HttpErrorResponse } from '../net/network'
import { answerRequests, newPhone, signIn } from '../testing/account'
import { play, useOwnClock } from '../testing/clock'
import { toLi, withLi } from '../testing/conversation'
import { hearMessages } from '../testing/messages'
import { DirectoryInfo } from '../utils/directory_info'
import { pause } from '../utils/pause'
import { addAIAudioChat, addImageChat, addImageChats, addTextChat, addVideoChat } from './send_chat'
import { confirmMessage } from './sending'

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
