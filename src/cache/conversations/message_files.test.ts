import { beforeEach, expect, test } from 'vitest'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { User } from '../../model/user'
import { newPhone, signIn } from '../../testing/account'
import { fromLi } from '../../testing/conversation'
import { soon } from '../../testing/waiting'
import { DirectoryInfo } from '../../utils/directory_info'
import { ChatCache } from './chat_cache'
import { tableOf } from './conversation_tables'
import { DatabaseManager } from '../database_manager'
import { getDb } from '../database/open_database'
import { SessionCache } from './session_cache'
import { keepChosen } from './unsent_files'

let phone: MemoryPhone
const keyOf = (id: string, size: string) => `d/li/c/${id}/image/${size}`

/** Photos from li, whose copies lie on the phone. */
async function receive(...ids: string[]) {
  const chats = ids.map(id => {
    const image = { largePath: keyOf(id, 'large'), thumbnailPath: keyOf(id, 'thumbnail') }
    return fromLi(id, { chatType: ChatType.Image, image })
  })
  await SessionCache.inertPushChats(chats)
  for (const { image } of chats)
    for (const key of [image!.largePath, image!.thumbnailPath])
      await phone.files.write(DirectoryInfo.objectCacheFilePath(key), new Uint8Array(1))
}
/** The messages whose files are left. */
const left = async () => [
  ...new Set((await phone.files.list(DirectoryInfo.mCachePath)).map(({ path }) => path.split('/').at(-3))),
]

beforeEach(async () => {
  phone = await newPhone()
  await signIn('me')
})

test('the photos of deleted messages and of a cleared conversation leave the phone', async () => {
  const many = Array.from({ length: 120 }, (_, index) => `many ${index}`)
  await receive('a', 'b', ...many)
  await ChatCache.deleteChats('li', ['a', ...many])
  await soon(async () => expect(await left()).toEqual(['b']))
  await ChatCache.deleteAllChat('li')
  await soon(async () => expect(await left()).toEqual([]))
})

test('the cover of a video that was cut off leaves with its message, but not while it is being sent', async () => {
  const cover = DirectoryInfo.objectCacheFilePath('d/me/temp/cvc_1/large')
  await phone.files.write(cover, new Uint8Array(1))
  const clear = async (id: string) => {
    const video = { coverLargePath: cover, coverMediumPath: cover }
    await SessionCache.inertPushChats([fromLi(`film ${id}`, { chatType: ChatType.Video, video })])
    await receive(id)
    await ChatCache.deleteAllChat('li')
    await soon(async () => expect(await left()).not.toContain(id))
  }
  await keepChosen([cover], () => clear('a'))
  expect(await phone.files.exists(cover)).toBe(true)
  await clear('b')
  expect(await phone.files.exists(cover)).toBe(false)
})

test('a deleted account leaves no photos, and another one keeps its own', async () => {
  const picked = `${DirectoryInfo.tempPath}/album/photos/picked.jpg`
  await phone.files.write(picked, new Uint8Array(1))
  await receive('mine')
  await signIn('next')
  await receive('of the next')
  await DatabaseManager.delete(User.of({ id: 'me' }))
  expect([await left(), await phone.files.exists(picked)]).toEqual([['of the next'], true])
  await DatabaseManager.clean()
  await DatabaseManager.delete(User.of({ id: 'next' }))
  expect(await phone.files.list(DirectoryInfo.localDirectory)).toEqual([])
})

test('what a deleted account has picked goes, but for what another one has yet to send', async () => {
  const unsent = `${DirectoryInfo.tempPath}/unsent.jpg`
  for (const path of [unsent, `${DirectoryInfo.tempPath}/picked.jpg`])
    await phone.files.write(path, new Uint8Array(1))
  const image = { largePath: unsent }
  await SessionCache.inertPushChats([fromLi('unsent', { chatType: ChatType.Image, image })])
  await getDb().run([{ sql: `UPDATE ${tableOf('li')} SET send_state = ${ChatDataState.Failed}` }])
  await signIn('next')
  await DatabaseManager.clean()
  await DatabaseManager.delete(User.of({ id: 'next' }))
  expect((await phone.files.list(DirectoryInfo.localDirectory)).map(({ path }) => path)).toEqual([unsent])
})
