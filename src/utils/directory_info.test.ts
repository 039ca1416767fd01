import { beforeEach, expect, test } from 'vitest'
import { installPhone, phone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { ChatType } from '../model/enum/chat_type'
import { DirectoryInfo } from './directory_info'

beforeEach(async () => {
  installPhone(new MemoryPhone())
  await DirectoryInfo.init()
})

async function cache(...keys: string[]) {
  for (const key of keys)
    await phone().files.write(DirectoryInfo.objectCacheFilePath(key), new Uint8Array(10))
}

async function cachedKeys() {
  const files = await phone().files.list(DirectoryInfo.mCachePath)
  return files.map(({ path }) => path.slice(DirectoryInfo.mCachePath.length + 1)).sort()
}

test.each([
  ['', ''],
  ['https://oss.example', ''],
  ['http://', ''],
  ['https://oss.example/d/u1/c/c1/a.jpg?Expires=1#x', 'd/u1/c/c1/a.jpg'],
  ['d/u1/c/c1/a.jpg', 'd/u1/c/c1/a.jpg'],
  ['https://oss.example/music/%E6%98%A5%20a.mp3', 'music/春 a.mp3'],
  ['https://oss.example/100%.mp3', '100%.mp3'],
])('the address %j is cached as %j', async (url, key) => {
  expect(DirectoryInfo.cacheFilePath(url)).toBe(`${DirectoryInfo.mCachePath}/${key}`)
  if (key) await cache(key)
  expect(await DirectoryInfo.cacheFileExists(url)).toBe(key !== '')
})

test('a recalled message or comment and a removed post take their own files along, and nobody else’s', async () => {
  const others = ['d/u1/c/c12/a.jpg', 'd/u1/c/c1/thumbnail_a.jpg', 'd/u1/m/p12/a.mp4', 'image/p1/a.jpg']
  await cache('d/u1/c/c1/a.jpg', 'd/u1/c/c1/large/b.jpg', 'd/u1/m/c1/a.aac', 'd/u1/m/p1/a.mp4', ...others)
  for (const id of ['', '.', '..', 'c1/..', '/']) {
    await DirectoryInfo.deleteChatObjects('u1', id)
    await DirectoryInfo.deleteChatObjects(id, 'c1')
    await DirectoryInfo.deleteMediaObjects(id)
  }
  for (const id of ['m_cache', 'd', 'u1', 'c', 'm', 'a.mp4']) await DirectoryInfo.deleteMediaObjects(id)
  expect(await cachedKeys()).toHaveLength(8)
  await DirectoryInfo.deleteChatObjects('u1', 'c1')
  await DirectoryInfo.deleteMediaObjects('p1')
  expect(await cachedKeys()).toEqual(others.toSorted())
})

test('cleaning the running cache takes the media of posts, and spares thumbnails and those of conversations', async () => {
  const spared = ['d/m/c/c1/a.jpg', 'd/u1/c/m/a.jpg', 'd/u1/m/p1/thumbnail', 'image/thumbnail.jpg']
  await cache('image/a.jpg', 'd/ai_si/a.aac', 'd/u1/m/p1/a.jpg', ...spared)
  await phone().files.write(`${DirectoryInfo.normalChatPath}/pcm`, new Uint8Array(5))
  expect(await DirectoryInfo.runningCacheSize()).toBe(35)
  expect(await DirectoryInfo.totalCacheSize()).toBe(55)
  await DirectoryInfo.makeRoom()
  expect(await DirectoryInfo.runningCacheSize()).toBe(5)
  await DirectoryInfo.cleanRunningCache()
  expect(await DirectoryInfo.runningCacheSize()).toBe(0)
  expect(await cachedKeys()).toEqual(spared)
})

test('cleaning conversations removes large media and keeps previews', async () => {
  await cache('a.aac', 'l.jpg', 'm.jpg', 'v.mp4', 'vl.jpg', 'vm.jpg', 'vt.jpg')
  const image = { largePath: 'l.jpg', mediumPath: 'm.jpg' }
  const video = { videoPath: 'v.mp4', coverLargePath: 'vl.jpg', coverMediumPath: 'vm.jpg' }
  await DirectoryInfo.cleanChatsCache([
    {},
    { chat: { chatType: ChatType.Text, audio: { audioPath: 'a.aac' } } },
    { chat: { chatType: ChatType.Image, image } },
    { chat: { chatType: ChatType.Video, video } },
  ])
  expect(await cachedKeys()).toEqual(['a.aac', 'vt.jpg'])
})

test('texts that were read aloud into files are gone after the next start', async () => {
  const path = `${DirectoryInfo.speechPath}/m1tts.wav`
  await phone().files.write(path, new Uint8Array(10))
  await DirectoryInfo.init()
  await expect.poll(() => phone().files.exists(path)).toBe(false)
})
