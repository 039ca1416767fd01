import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket as PageSocket } from 'ws'
import { compressApp } from '../scripts/compress.mjs'
import type { JsonMap } from '../src/model/json'
import { MQTTMessageType } from '../src/model/push_message'
import { connectPacket } from '../src/net/mqtt_protocol'
import { decryptByAES } from '../src/utils/encrypt'
import { signedObjectUrl, type ObjectToken } from '../src/utils/object_signature'
import { soon } from '../src/testing/waiting'
import { serviceAccountId } from './people'
import { startSandbox, type RunningSandbox } from './server'
import { TestControls } from './test_controls'
import { TestPhone } from './test_phone'

const dataFolder = mkdtempSync(join(tmpdir(), 'sandbox-test-'))
afterAll(() => rmSync(dataFolder, { recursive: true }))

const start = () => startSandbox({ dataFolder, controls: true, seed: 7, buildToolPort: () => 1 })
let sandbox: RunningSandbox
const phones: TestPhone[] = []

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  sandbox = await start()
  await control('reset', { seed: 7 })
})
afterEach(async () => {
  for (const phone of phones.splice(0)) phone.hangUp()
  await sandbox.close()
})

async function control<T = unknown>(name: string, body?: object): Promise<T> {
  const options = body && { method: 'POST', body: JSON.stringify(body) }
  return (await fetch(`${sandbox.url}/sandbox/${name}`, options)).json() as Promise<T>
}

async function newPhone(email: string) {
  const phone = await new TestPhone(sandbox.url).signIn(email)
  phones.push(phone)
  return phone
}

const inHalfAnHour = () => Math.floor(Date.now() / 1000) + 1800

test('a new account has friends, once it has a name also groups and messages, and two accounts can write to each other', async () => {
  const [anna, ben] = [await newPhone('anna@example.com'), await newPhone('ben@example.com')]
  for (const phone of [anna, ben]) phone.listen()
  expect(anna.user).toMatchObject({ name: '', userType: 1, state: 1 })
  const { users, remarks } = await ben.call<{ users: JsonMap[]; remarks: JsonMap }>('/friend/get_friends')
  expect(users).toHaveLength(12)
  expect(users.map(user => user.id)).toContain(anna.id)
  expect(Object.values(remarks)).toEqual(['鹏哥'])

  await anna.write(ben.id, '在吗？')
  await soon(() => expect(ben.texts).toContain('在吗？'))
  expect(ben.texts).toEqual(['在吗？'])

  // A phone asks for a friend's profile when it hears of him: too early, it would have no name.
  const hasHeardOfFriends = () => anna.pushes.some(({ type }) => type === MQTTMessageType.PushModifyFriends)
  expect(hasHeardOfFriends()).toBe(false)
  await ben.call('/user/update_user_name', { name: '阿本' })
  await soon(() => expect(hasHeardOfFriends()).toBe(true))
  await soon(() => expect(ben.texts).toContain('@阿本 欢迎搬来，周六一起来玩吧'))
  const chats = ben.pushes.filter(({ type }) => type === 1).flatMap(({ data }) => data.chats as JsonMap[])
  const groups = new Map(
    chats.filter(chat => chat.chatGroup).map(({ sessionId, chatGroup }) => [sessionId, chatGroup]),
  )
  const sizes = [...groups.values()].map(group => (group as { memberIds: string[] }).memberIds.length)
  expect(sizes).toEqual([3, 4, 5, 30, 4])
  const largest = [...groups.keys()][sizes.indexOf(30)]
  expect(chats.filter(({ sessionId }) => sessionId === largest).length).toBeGreaterThan(100)
})

test('a friend answers after a second', async () => {
  const phone = await newPhone('anna@example.com')
  const { id } = (await control<{ id: string }[]>('people'))[0]!
  phone.listen()
  await phone.write(id, '你好')
  await soon(() => {
    const senders = phone.pushes.flatMap(({ data }) => (data.chats as JsonMap[]) ?? [])
    expect(senders.map(chat => (chat.sender as JsonMap).id)).toEqual([phone.id, id])
  })
})

test('a push comes again on every connection until it is acknowledged, also after a restart', async () => {
  const phone = await newPhone('anna@example.com')
  phone.listen()
  await new TestControls(sandbox.url).delivered(phone.id)
  phone.isAttentive = false
  const push = { to: phone.id, type: 10, data: { unreadFriendMediaCount: 3 } }
  const countIn = () => phone.pushes.filter(({ type }) => type === 10).length

  await control('push', push)
  await soon(() => expect(countIn()).toBe(1))
  await control('drop', { to: phone.id })
  phone.listen()
  await soon(() => expect(countIn()).toBe(2))

  phone.hangUp()
  await sandbox.close()
  sandbox = await start()
  const later = new TestPhone(sandbox.url)
  phones.push(later)
  Object.assign(later, { token: phone.token, user: phone.user })
  later.listen()
  await soon(() => expect(later.pushes.map(({ type }) => type)).toEqual([10]))
  later.hangUp()
  later.listen()
  await control('push', { ...push, type: 99 })
  await soon(() => expect(later.pushes.map(({ type }) => type)).toEqual([10, 99]))
})

test('no more than 20 pushes wait for their acknowledgement at a time', async () => {
  const phone = await newPhone('anna@example.com')
  const controls = new TestControls(sandbox.url)
  phone.listen()
  await controls.delivered(phone.id)
  const count = () => phone.pushes.filter(({ type }) => type === 99).length
  phone.isAttentive = false
  await controls.push(phone.id, 99, {}, 25)
  await soon(() => expect(count()).toBe(20))
  // By the end of another request the rest would have come.
  await phone.call('/user/check')
  expect(count()).toBe(20)
  phone.isAttentive = true
  phone.listen()
  await controls.delivered(phone.id)
  expect(count()).toBe(20 + 25)
})

test('a quiet connection is given the time that it has named itself', async () => {
  const { id, token } = await newPhone('anna@example.com')
  const socket = new WebSocket(`${sandbox.url.replace('http', 'ws')}/mqtt`)
  await new Promise(resolve => socket.addEventListener('open', resolve))
  const start = Date.now()
  socket.send(connectPacket({ clientId: `client_${id}`, userName: `${id}-zelmar`, password: token }, 1))
  await new Promise(resolve => socket.addEventListener('close', resolve))
  // One and a half times its keep-alive, not the 15 seconds of somebody unknown.
  expect(Date.now() - start).toBeGreaterThan(1400)
  expect(Date.now() - start).toBeLessThan(10_000)
})

test('an address that is only fetched, as a scanned one is, changes nothing', async () => {
  const phone = await newPhone('anna@example.com')
  const get = (url: string) => fetch(url, { headers: { authorization: phone.token } })
  expect((await get(`${sandbox.url}/user/update_user_description?description=x`)).status).toBe(405)
  const { url } = await phone.call<{ url: string }>('/user/user_profile_url', { userId: phone.id })
  const { data } = (await (await get(url)).json()) as { data: string }
  expect(JSON.parse(decryptByAES(data))).toMatchObject({ object: { id: phone.id, description: '' } })
})

test('whoever reads along sees each request, reply and push in a line, and nothing that would let him in', async () => {
  const printed = vi.spyOn(console, 'log')
  const other = await startSandbox({ log: true })
  onTestFinished(() => other.close())
  const phone = await new TestPhone(other.url).signIn('anna@example.com')
  phones.push(phone)
  phone.listen()
  const { token } = await phone.call<{ token: ObjectToken }>('/user/get_resource_permission')
  await phone.write(serviceAccountId, '在\n吗')
  await soon(() => expect(phone.texts).toContain('在\n吗'))
  await phone.request('/friend/add_friend')

  const lines = printed.mock.calls.map(parts => parts.join(' ')).filter(line => !line.startsWith('Code for'))
  for (const start of ['request /chat/add_text_chat', 'reply /chat/add_text_chat', 'push PushChat'])
    expect(lines.find(line => line.startsWith(start))).toContain(String.raw`'在\n吗'`)
  expect(lines.at(-1)).toContain('reply /friend/add_friend')
  for (const secret of [phone.token, token.secret, "'123456'"]) expect(lines.join()).not.toContain(secret)
})

test('the app is sent compressed, and what is named after its content may be kept for good', async () => {
  const appFolder = join(dataFolder, 'app')
  mkdirSync(join(appFolder, 'assets'), { recursive: true })
  for (const name of ['index.html', 'assets/a-1.js']) writeFileSync(join(appFolder, name), name)
  await compressApp(appFolder)
  const other = await startSandbox({ appFolder })
  const sent = async (path: string) => {
    const reply = await fetch(other.url + path)
    return [await reply.text(), reply.headers.get('content-encoding'), reply.headers.get('cache-control')]
  }
  expect(await sent('/')).toEqual(['index.html', 'gzip', 'no-cache'])
  expect(await sent('/assets/a-1.js')).toEqual([
    'assets/a-1.js',
    'gzip',
    expect.stringContaining('immutable'),
  ])
  await other.close()
})

test('a connection that never says who it is doesn’t hold up the end', async () => {
  const silent = new WebSocket(`${sandbox.url.replace('http', 'ws')}/mqtt`)
  await new Promise(resolve => silent.addEventListener('open', resolve))
  await expect(sandbox.close()).resolves.toBeUndefined()
  // It would be cut off for its silence after 15 seconds.
}, 5000)

test('only the app’s own pages, and the build tool’s, can ask or listen', async () => {
  const { port, url } = sandbox
  const isAnswered = async (origin: string) => {
    const response = await fetch(`${url}/login/temp_login`, {
      method: 'POST',
      body: '{}',
      headers: { origin },
    })
    return response.ok && ['*', origin].includes(response.headers.get('access-control-allow-origin')!)
  }
  const isConnected = (origin: string) =>
    new Promise<boolean>(resolve => {
      const socket = new PageSocket(`${url.replace('http', 'ws')}/mqtt`, { origin })
      socket.on('error', () => resolve(false)).on('open', () => resolve(true))
    })
  /** Whether it may open the window that tells it the user's accounts with others. */
  const isTold = async (origin: string) =>
    (await fetch(`${url}/login/choose_account?${new URLSearchParams({ origin })}`)).ok
  for (const [origin, isWelcome] of [
    [`http://127.0.0.1:${port}`, true],
    [`http://localhost:${port}`, true],
    ['http://localhost:1', true],
    [`http://localhost:${port + 1}`, false],
    // Whose owner may let it lead to this machine.
    [`http://app.example.com:${port}`, false],
    ['null', false],
  ] as const)
    expect([origin, await isAnswered(origin), await isConnected(origin), await isTold(origin)]).toEqual([
      origin,
      isWelcome,
      isWelcome,
      isWelcome,
    ])
})

test('a second connection of the same phone takes over, and a wrong password gets none', async () => {
  const phone = await newPhone('anna@example.com')
  const first = phone.listen()
  await control('push', { to: phone.id, type: 99 })
  await soon(() => expect(phone.pushes.length).toBeGreaterThan(0))
  phone.listen()
  await first.ended
  await phone.listen('wrong').ended
  const connects = (await control<JsonMap[]>('log')).filter(({ kind }) => kind === 'connect')
  expect(connects.at(-1)).toMatchObject({
    clientId: `client_${phone.id}`,
    username: `${phone.id}-zelmar`,
    password: 'wrong',
    cleanSession: false,
  })
})

test('objects are put with a grant, read with signed addresses, and refused otherwise', async () => {
  const phone = await newPhone('anna@example.com')
  const grant = await phone.call<{ basePath: string; requestId: string; token: ObjectToken }>(
    '/user/get_publish_permission',
    { ossPutTypes: [8] },
  )
  const { token } = await phone.call<{ token: ObjectToken }>('/user/get_resource_permission')
  const key = `${grant.basePath}/image`
  const put = (to: string) =>
    fetch(signedObjectUrl(grant.token, to, inHalfAnHour()), { method: 'PUT', body: '0123456789' })
  const get = (from: string, expires = inHalfAnHour(), headers: Record<string, string> = {}) =>
    fetch(signedObjectUrl(token, from, expires), { headers })

  expect((await put('d/somebody/else')).status).toBe(403)
  expect((await put(key)).status).toBe(200)
  const { user } = await phone.call<{ user: { avatarThumbnail: string } }>('/user/update_user_avatar', {
    avatar: key,
    requestId: grant.requestId,
  })
  expect(await (await get(user.avatarThumbnail)).text()).toBe('0123456789')
  const part = await get(key, inHalfAnHour(), { range: 'bytes=2-4' })
  expect([part.status, part.headers.get('content-range'), await part.text()]).toEqual([
    206,
    'bytes 2-4/10',
    '234',
  ])

  const kept = { 'if-none-match': part.headers.get('etag')! }
  expect((await get(key, inHalfAnHour(), kept)).status).toBe(304)

  // What has been sent stays as it was.
  expect((await put(key)).status).toBe(403)
  const refused = [await get(key, 1), await get(`${key}/missing`), await fetch(`${sandbox.url}/${key}`)]
  expect(refused.map(({ status }) => status)).toEqual([403, 404, 403])
  expect(refused[0]!.headers.get('server')).toBe('AliyunOSS')
  await control('clock', { seconds: 3600 })
  expect((await get(key)).status).toBe(403)
})

test('a revoked or expired token is refused, and a renewed one goes on for a minute after the new one’s first use', async () => {
  const phone = await newPhone('anna@example.com')
  const old = phone.token
  phone.token = (await phone.call<{ token: string }>('/user/auto_login')).token
  const codeWith = async (token: string) => {
    phone.token = token
    return (await phone.request('/user/check')).code
  }
  const renewed = phone.token
  await control('clock', { seconds: 3600 })
  expect([await codeWith(old), await codeWith(renewed), await codeWith('made up')]).toEqual([0, 0, 3001])
  await control('clock', { seconds: 61 })
  expect([await codeWith(old), await codeWith(renewed)]).toEqual([3001, 0])
  await control('revoke', { user: phone.id })
  expect(await codeWith(renewed)).toBe(3001)
})

test('who signs in on a second phone is signed out on the first, and what is pushed then waits for the second', async () => {
  const first = await newPhone('anna@example.com')
  const connection = first.listen()
  await new TestControls(sandbox.url).delivered(first.id)
  const second = await newPhone('anna@example.com')
  const replies = await Promise.all([first, second].map(phone => phone.request('/user/check')))
  expect(replies.map(({ code }) => code)).toEqual([3001, 0])

  await control('push', { to: second.id, type: 99 })
  await connection.ended
  second.listen()
  const isThere = ({ pushes }: TestPhone) => pushes.some(({ type }) => type === 99)
  await soon(() => expect([first, second].map(isThere)).toEqual([false, true]))
})

test('a push connection outlives the token that it was made with, if that was renewed', async () => {
  const phone = await newPhone('anna@example.com')
  phone.listen()
  await new TestControls(sandbox.url).delivered(phone.id)
  phone.token = (await phone.call<{ token: string }>('/user/auto_login')).token
  await phone.call('/user/check')
  await control('clock', { seconds: 61 })
  await control('push', { to: phone.id, type: 99 })
  await soon(() => expect(phone.pushes.at(-1)?.type).toBe(99))
})

test('scripted replies take the place of the usual ones as often as asked', async () => {
  const phone = await newPhone('anna@example.com')
  await control('reply', { path: '/friend/get_friends', code: 5, msg: '忙', times: 2 })
  await control('reply', { path: '/user/check', data: { answer: 42 } })
  const codes = []
  for (let times = 3; times; times--) codes.push((await phone.request('/friend/get_friends')).code)
  expect(codes).toEqual([5, 5, 0])
  expect(await phone.call('/user/check')).toEqual({ answer: 42 })
  const people = await control<{ id: string }[]>('people')
  const reply = await control<{ data: JsonMap }>('as', {
    user: people[0]!.id,
    path: '/user/update_user_description',
    body: { description: '新的' },
  })
  expect(reply.data.user).toMatchObject({ description: '新的' })
})

test('what a script leaves out stays as usual', async () => {
  const phone = await newPhone('anna@example.com')
  const path = '/friend/get_friend_remarks'
  const usual = await phone.request(path)
  for (const script of [{ msg: '好' }, { httpStatus: 200, code: 0, data: null, delayMs: 1 }]) {
    await control('reply', { path, ...script })
    expect(await phone.request(path)).toEqual({ ...usual, ...('msg' in script && script) })
  }
  await control('reply', { path: 'd/a/c/b/image', body: '' })
  const stored = await fetch(`${sandbox.url}/d/a/c/b/image`)
  expect([stored.status, await stored.text()]).toEqual([200, ''])
})

test('a demo person writes without asking for a grant, and the log shows what phones encrypt', async () => {
  const phone = await newPhone('anna@example.com')
  const { id: user } = (await control<{ id: string }[]>('people'))[0]!
  const body = { sessionId: phone.id, sessionType: 1, text: '在吗？' }
  const reply = await control('as', { user, path: '/chat/add_text_chat', body })
  expect(reply).toMatchObject({ code: 0, data: { chat: { content: '在吗？', sender: { id: user } } } })
  const { path, body: sent } = (await control<{ path: string; body: JsonMap }[]>('log'))[0]!
  expect([path, sent.data]).toEqual([
    '/login/send_login_email',
    expect.stringMatching(/^anna@example\.com#\d+$/),
  ])
})

test('whoever wants to be asked becomes a friend by accepting, and phones learn the difference', async () => {
  const phone = await newPhone('anna@example.com')
  phone.listen()
  const stranger = (await control<{ id: string; name: string }[]>('people')).find(
    ({ name }) => name === '孙悦',
  )!
  const friendId = stranger.id
  const friendIds = async () =>
    (await phone.call<{ users: JsonMap[] }>('/friend/get_friends')).users.map(({ id }) => id)
  expect(await phone.call('/friend/add_friend', { friendId })).toEqual({ isNeedVerify: true })
  expect(await friendIds()).not.toContain(friendId)
  await phone.call('/friend/add_friend_request', { friendId, description: '你好' })
  await soon(() => expect(phone.pushes.some(({ type }) => type === 5)).toBe(true))
  const known = (await friendIds()).filter(id => id !== friendId)
  const difference = await phone.call('/friend/get_modify_friends', { friendIds: [...known, 'gone'] })
  expect(difference).toMatchObject({
    addFriends: [{ id: friendId }],
    removeFriendIds: ['gone'],
  })
})

test.each<[string, string, JsonMap]>([
  ['has become a friend and left again', '/friend/delete_friend', {}],
  ['has blocked the other', '/blacklist/add_blacklist', {}],
  ['has closed the account', '/user/logout_email_user_account', { verifyCode: '123456' }],
])('the request of somebody who %s can’t be accepted any more', async (_, path, body) => {
  const [anna, ben] = [await newPhone('anna@example.com'), await newPhone('ben@example.com')]
  anna.listen()
  // Newcomers are everybody's friends.
  await ben.call('/friend/delete_friend', { deleteUserID: anna.id })
  await ben.call('/friend/add_friend_request', { friendId: anna.id, description: '' })
  const request = await soon(() => {
    const push = anna.pushes.find(({ type }) => type === MQTTMessageType.PushNotifications)
    expect(push).toBeDefined()
    return push!.data as { notifications: { id: string }[] }
  })
  if (path === '/friend/delete_friend') await anna.call('/friend/add_friend', { friendId: ben.id })
  await ben.call(path, { deleteUserID: anna.id, userIds: [anna.id], ...body })
  const notificationId = request.notifications[0]!.id
  expect((await anna.request('/friend/accept_friend_request', { notificationId })).code).not.toBe(0)
  await anna.call('/friend/add_friend_f_recommend_users')
  const { users } = await anna.call<{ users: JsonMap[] }>('/friend/get_friends')
  expect(users.some(({ id }) => id === ben.id)).toBe(path === '/friend/delete_friend')
})

test('a sign-in with an account of another service arrives by push, and so does its failure', async () => {
  const phone = new TestPhone(sandbox.url)
  phones.push(phone)
  const identity = await phone.call<{ tempUserId: string; tempToken: string }>('/login/temp_login')
  expect(await phone.call('/login/temp_login', identity)).toEqual(identity)
  phone.user = { id: identity.tempUserId }
  phone.listen(identity.tempToken)
  for (const identityToken of ['xiaoming@example.com', 'fails@example.com'])
    await phone.call('/login/google_login', { ...identity, identityToken })
  await soon(() => expect(phone.pushes).toHaveLength(2))
  const results = phone.pushes.sort(
    (one, other) => String(one.data.error).length - String(other.data.error).length,
  )
  expect(results).toMatchObject([
    { type: 45, data: { error: '', registered: true, user: { userType: 1 } } },
    { type: 45, data: { error: '登录失败，请换一种方式登录' } },
  ])
  phone.token = results[0]!.data.token as string
  await phone.call('/user/check')
})
