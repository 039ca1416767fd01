import { beforeEach, expect, test } from 'vitest'
import { CollectionCache } from '../../../../cache/posts/collection_cache'
import { DatabaseManager } from '../../../../cache/database_manager'
import { SessionCache } from '../../../../cache/conversations/session_cache'
import { getDb } from '../../../../cache/database/open_database'
import { tableOf } from '../../../../cache/conversations/conversation_tables'
import { phone } from '../../../../channel/phone'
import { Audio } from '../../../../model/audio'
import { Chat } from '../../../../model/chat'
import { ChatDataState } from '../../../../model/chat_data'
import { ChatType } from '../../../../model/enum/chat_type'
import { ObjectType, SessionType } from '../../../../model/enum/enums'
import { Image } from '../../../../model/image'
import { SimpleUser, User } from '../../../../model/user'
import { newPhone, signIn } from '../../../../testing/account'
import { DirectoryInfo } from '../../../../utils/directory_info'
import { PreferenceData } from '../../../../utils/preferences'
import { CleanCachePageState } from './clean_cache_page_state'
import { cacheTabs, CleanChatCachePageState } from './clean_chat_cache_page_state'

const write = (path: string) => phone().files.write(path, new Uint8Array(10))
const filesLeft = async () =>
  (await phone().files.list(DirectoryInfo.localDirectory)).map(({ path }) => path.split('/').at(-1)!).sort()

/** Stores a message whose one file of 10 bytes is called as the message. */
async function store(from: string, id: string, chatType: ChatType, path = `d/${id}`) {
  const sender = SimpleUser.of({ id: from, userType: 1, name: from })
  const media =
    chatType === ChatType.Image
      ? { image: Image.of({ mediumPath: path }) }
      : { audio: Audio.of({ audioPath: path }) }
  await SessionCache.inertPushChats([
    Chat.of({
      id,
      sessionId: 'me',
      sessionType: SessionType.User,
      sender,
      chatUser: sender,
      chatType,
      ...media,
    }),
  ])
  await write(path.startsWith('/') ? path : DirectoryInfo.cacheFilePath(path))
}

const markFailed = (sessionId: string) =>
  getDb().run([{ sql: `UPDATE ${tableOf(sessionId)} SET send_state = ${ChatDataState.Failed}` }])

async function openCleaner() {
  const cleaner = new CleanCachePageState().start()
  await expect.poll(() => cleaner.isLoading).toBe(false)
  return cleaner
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  await store('zhang', 'comment', ChatType.MediaAudio)
  await store('zhang', 'picture', ChatType.Image)
  await store('li', 'voice', ChatType.Audio)
  await write(`${DirectoryInfo.tempPath}/draft`)
})

test('files of messages that the server lacks are neither counted nor deleted, also when they fail later', async () => {
  await store('wang', 'photo', ChatType.Image, `${DirectoryInfo.cameraPath}/photo`)
  await store('wang', 'unsent', ChatType.Audio)
  await markFailed('wang')
  const cleaner = await openCleaner()
  expect([cleaner.runningCacheSize, cleaner.totalChatCacheSize]).toEqual([10, 30])
  await markFailed('li')
  cleaner.toggleAll()
  await cleaner.cleanSelectCaches()
  expect(await filesLeft()).toEqual(['photo', 'unsent', 'voice'])
  expect([cleaner.entries, cleaner.runningCacheSize, cleaner.isAllSelected]).toEqual([[], 0, false])
})

test('whoever signs in next cleans away nothing that unsent messages of the one before need', async () => {
  await store('wang', 'photo', ChatType.Image, `${DirectoryInfo.cameraPath}/photo`)
  await markFailed('wang')
  await signIn('other')
  const cleaner = await openCleaner()
  expect(cleaner.runningCacheSize).toBe(10)
  cleaner.toggleAll()
  await cleaner.cleanSelectCaches()
  expect(await filesLeft()).toContain('photo')

  await DatabaseManager.delete(User.of({ id: 'me' }))
  expect((await openCleaner()).runningCacheSize).toBe(10)
})

test('voices that no message names go with the running cache, unless they are collected, or those of another account may name them', async () => {
  PreferenceData.isCollectionsSync.setVal(true)
  // A comment lies among what can be fetched again, and yet belongs to its conversation.
  await store('wang', 'answer', ChatType.MediaAudioReply, 'd/wang/m/answer')
  await CollectionCache.addCollection('collected', ObjectType.Chat)
  const collected = 'd/li/c/collected/loved'
  for (const key of ['d/li/c/stray/audio', 'd/li/m/spoken/audio', 'd/li/c/voice/thumbnail', collected])
    await write(DirectoryInfo.cacheFilePath(key))
  await store('li', 'kept', ChatType.Audio, 'd/li/c/kept')
  const cleaner = await openCleaner()
  expect([cleaner.runningCacheSize, cleaner.totalChatCacheSize]).toEqual([30, 50])

  await signIn('other')
  expect((await openCleaner()).runningCacheSize).toBe(30)
  await signIn('me')
  await DatabaseManager.delete(User.of({ id: 'other' }))
  // Until the server has told again what is collected.
  expect((await openCleaner()).runningCacheSize).toBe(20)
  PreferenceData.isCollectionsSync.setVal(true)
  cleaner.toggleRunningCache()
  await cleaner.cleanSelectCaches()
  expect(await filesLeft()).toEqual(['answer', 'comment', 'kept', 'loved', 'picture', 'thumbnail', 'voice'])
})

test('a mark taken off takes the overall marks with it, and marking one by one brings none back', async () => {
  const cleaner = await openCleaner()
  const marks = () => [cleaner.isAllSelected, cleaner.isChatCacheSelected, cleaner.selectedCacheSize]
  cleaner.toggleAll()
  expect(marks()).toEqual([true, true, 40])
  cleaner.toggleRunningCache()
  expect(marks()).toEqual([false, true, 30])
  cleaner.toggleEntry(cleaner.entries[0]!)
  cleaner.toggleEntry(cleaner.entries[0]!)
  expect(marks()).toEqual([false, false, 30])
  await cleaner.cleanSelectCaches()
  expect(await filesLeft()).toEqual(['draft'])
})

test('a conversation cleaned tab by tab shrinks, and then leaves the list', async () => {
  const cleaner = await openCleaner()
  const sizes = () => Object.fromEntries(cleaner.entries.map(entry => [entry.sessionId, entry.cacheSize]))
  const { chats, cacheChatsSize } = cleaner.entries.find(entry => entry.sessionId === 'zhang')!
  const conversation = new CleanChatCachePageState().start({ chats, cacheChatsSize })
  conversation.toggleAll()
  conversation.showTab(cacheTabs[2]!)
  expect([conversation.isAllSelected, conversation.selectedCacheSize]).toEqual([false, 0])
  conversation.toggleAll()
  await conversation.cleanSelectCaches()
  await expect.poll(sizes).toEqual({ zhang: 10, li: 10 })
  conversation.showTab(cacheTabs[0]!)
  conversation.toggleAll()
  await conversation.cleanSelectCaches()
  await expect.poll(sizes).toEqual({ li: 10 })
  expect([chats, await filesLeft()]).toEqual([[], ['draft', 'voice']])
})
