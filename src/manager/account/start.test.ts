import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChatGroupRemarkCache } from '../../cache/groups/chat_group_remark_cache'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { DatabaseManager } from '../../cache/database_manager'
import { LikeCache } from '../../cache/posts/like_cache'
import { UserRemarkCache } from '../../cache/people/user_remark_cache'
import { OSSPlugin } from '../../channel/oss_plugin'
import { newPhone, signIn } from '../../testing/account'
import type { MemoryPhone } from '../../host/memory/memory_phone'
import { account } from '../../model/account'
import { ObjectType } from '../../model/enum/enums'
import { FakeServer } from '../../testing/fake_server'
import { hearMessages } from '../../testing/messages'
import { eventsDelivered, soon } from '../../testing/waiting'
import { BaseResponse } from '../../net/response/base_response'
import { FailureCode } from '../../net/response/failure_code'
import { PreferenceData } from '../../utils/preferences'
import { ExceptionManager } from './exception_manager'
import { toNextPageRouteName } from './init_manager'
import { superviseSession } from './sign_in'

let phone: MemoryPhone
let server: FakeServer
beforeEach(async () => {
  phone = await newPhone()
  server = new FakeServer()
  await signIn('me')
})
afterEach(() => void vi.useRealTimers())

const asked = (path: string) => server.requests.filter(request => request.path === path).length

test('names, hearts, stars and the order of conversations are known before the first screen is drawn', async () => {
  await UserRemarkCache.updateRemark('u1', '老张')
  await ChatGroupRemarkCache.updateRemark('g1', '家')
  PreferenceData.saveChatSessionTopIds(['u1'])
  await LikeCache.addLike('m1', ObjectType.Media)
  await CollectionCache.addCollection('m2', ObjectType.Media)
  // What a new start finds in memory.
  await DatabaseManager.clean()
  expect(LikeCache.isLike('m1', ObjectType.Media)).toBe(false)
  expect(await toNextPageRouteName({ autoLogin: false })).toBe('/home')
  expect(account.userRemarks.get('u1')).toBe('老张')
  expect(account.chatGroupRemarks.get('g1')).toBe('家')
  expect(account.topIds).toEqual(['u1'])
  expect(LikeCache.isLike('m1', ObjectType.Media)).toBe(true)
  expect(CollectionCache.isCollection('m2', ObjectType.Media)).toBe(true)
})

test('the first screen waits only so long for the server', async () => {
  server.answers['/user/auto_login'] = () => new Promise(() => {})
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const chosen = toNextPageRouteName()
  await soon(() => expect(asked('/user/auto_login')).toBe(1))
  vi.advanceTimersByTime(5000)
  expect(await chosen).toBe('/home')
})

test('the first pictures wait for no grant: it comes together with the new token', async () => {
  server.answers['/user/get_resource_permission'] = () => ({ token: { id: 'grant' } })
  server.answers['/user/auto_login'] = async () => {
    await soon(() => expect(asked('/user/get_resource_permission')).toBe(1))
    return { token: 'new' }
  }
  await toNextPageRouteName()
  expect(PreferenceData.getToken()).toBe('new')
  phone.methods.set('quorbel/oss signUrl', () => 'https://storage/picture')
  await OSSPlugin.signUrl(300, 'picture')
  expect(asked('/user/get_resource_permission')).toBe(1)
})

test.each([
  ['/user/auto_login', '/user/get_resource_permission'],
  ['/user/get_resource_permission', '/user/auto_login'],
])(
  'a start with a sign-in that the server has ended says so once, and leads to the sign-in page (%s first)',
  async (first, second) => {
    const said = hearMessages()
    onTestFinished(superviseSession(() => {}))
    const refusal = new BaseResponse(FailureCode.TokenExpired, '')
    server.answers[first] = () => refusal
    server.answers[second] = async () => {
      await soon(() => expect(account.loginUser).toBeUndefined())
      return refusal
    }
    expect(await toNextPageRouteName()).toBe('/login')
    await eventsDelivered()
    expect([account.loginUser, said]).toEqual([undefined, ['登录过期']])
  },
)

test('an account that was to be closed counts as open once the server takes its token, if only after the start', async () => {
  PreferenceData.isPerhapsClosed.setVal(true)
  phone.setOnline(false)
  expect(await toNextPageRouteName()).toBe('/home')
  expect(PreferenceData.isPerhapsClosed.getValue()).toBe(true)
  phone.setOnline(true)
  await soon(() => expect(PreferenceData.isPerhapsClosed.getValue()).toBe(false))
})

test('an error is reported once in a row, and cut to what the server takes', async () => {
  const long = 'x'.repeat(501)
  for (const text of ['a', 'a', 'b', 'a', long]) await ExceptionManager.uploadException(text)
  expect(server.requests.map(({ body }) => body.content)).toEqual(['a', 'b', 'a', long.slice(0, 500)])
})

test('the report of an earlier run stays until the server has it', async () => {
  const path = `${phone.files.supportDirectory}/exception.txt`
  await phone.files.write(path, new Blob(['crash']))
  server.answers['/exception/add_exception'] = () => new BaseResponse(500, '')
  await ExceptionManager.uploadRecentException()
  expect(await phone.files.exists(path)).toBe(true)
  await ExceptionManager.uploadException('next start')
  delete server.answers['/exception/add_exception']
  await ExceptionManager.uploadRecentException()
  expect(await phone.files.exists(path)).toBe(false)
})
