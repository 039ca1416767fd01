import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent, RequestLostEvent, TokenInvalidEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import { account } from '../model/account'
import { eventsDelivered } from '../testing/waiting'
import { configuration } from '../utils/configuration'
import { DirectoryInfo } from '../utils/directory_info'
import { encryptByAES } from '../utils/encrypt'
import { PreferenceData } from '../utils/preferences'
import { HttpErrorResponse, HttpRequestType, Network } from './network'

type Seen = { method?: string; url?: string; headers: IncomingMessage['headers']; body: string }
let answer: (response: ServerResponse) => void
const seen: Seen[] = []
let invalidTokens = 0
let phone: MemoryPhone

const server = createServer(async (request, response) => {
  let body = ''
  for await (const chunk of request) body += chunk
  seen.push({ method: request.method, url: request.url, headers: request.headers, body })
  answer(response)
})
const other = createServer((request, response) => {
  seen.push({ url: request.url, headers: request.headers, body: '' })
  answer(response)
})
const originOf = (listening: typeof server) => `http://127.0.0.1:${(listening.address() as AddressInfo).port}`
const reply = (body: unknown) => (answer = response => response.end(JSON.stringify(body)))

beforeAll(async () => {
  for (const each of [server, other])
    await new Promise<void>(resolve => each.listen(0, '127.0.0.1', () => resolve()))
  configuration.apiOrigin = originOf(server)
  eventBus.on(TokenInvalidEvent, () => invalidTokens++)
})
afterAll(() => {
  for (const each of [server, other]) each.close().closeAllConnections()
})
beforeEach(async () => {
  await eventsDelivered()
  seen.length = invalidTokens = 0
  phone = new MemoryPhone()
  installPhone(phone)
  await DirectoryInfo.init()
  PreferenceData.saveToken('secret')
})

test('a request carries its headers and gives back the decrypted data', async () => {
  reply({ code: 0, msg: 'ok', data: encryptByAES('{"name":"张三"}') })
  expect(await Network.request('/user/check', { id: 'u1' })).toEqual({
    code: 0,
    msg: 'ok',
    data: { name: '张三' },
  })
  expect(seen).toMatchObject([
    {
      method: 'POST',
      url: '/user/check',
      body: '{"id":"u1"}',
      headers: {
        authorization: 'secret',
        platform: 'Android',
        version: '1.0.0',
        appname: 'zelmar',
        localename: 'zh_CN',
        'content-type': 'application/json',
      },
    },
  ])
})

test.each([
  ['another code passes through', { code: 5, msg: '不行', data: 'plain' }, 200, 5, 0],
  ['a token that is no longer valid is announced', { code: 3002, msg: 'x', data: null }, 200, 3002, 1],
  ['a list', [], 200, 1002, 0],
  ['a code that is a text', { code: '0', msg: '' }, 200, 1002, 0],
  ['data that does not decrypt', { code: 0, msg: '', data: 'AAAA' }, 200, 1002, 0],
  ['success without data', { code: 0, msg: '' }, 200, 1002, 0],
  ['an HTTP failure, whatever its body', { code: 3001, msg: '' }, 500, 1001, 0],
])('%s', async (_, body, status, code, announcements) => {
  answer = response => response.writeHead(status).end(JSON.stringify(body))
  expect((await Network.request('/user/check')).code).toBe(code)
  await eventsDelivered()
  expect(invalidTokens).toBe(announcements)
})

test('without a token only the sign-in paths are sent; offline, nothing is', async () => {
  PreferenceData.saveToken('')
  reply({ code: 0, msg: '', data: encryptByAES('{}') })
  expect(await Network.request('/user/check')).toBe(HttpErrorResponse.tokenExpired)
  expect((await Network.request('/login/temp_login')).code).toBe(0)
  phone.isOnline = false
  expect(await Network.request('/user/check')).toBe(HttpErrorResponse.network)
  await eventsDelivered()
  expect(invalidTokens).toBe(1)
  expect(seen.map(({ url }) => url)).toEqual(['/login/temp_login'])
})

test('the token never reaches another host', async () => {
  reply({ code: 0, msg: '', data: encryptByAES('{}') })
  await Network.request(`${originOf(other)}/profile?a=1`, { b: '&' }, true, HttpRequestType.GET)
  await Network.request(`${configuration.apiOrigin}.example.com/`, {}, true)
  expect(seen.map(({ url }) => url)).toEqual(['/profile?a=1&b=%26'])
  expect(seen[0]!.headers).not.toHaveProperty('authorization')
})

test('a reply that arrives after a change of account is dropped, and signs nobody out', async () => {
  answer = response => {
    account.changed()
    response.end('{"code":3001,"msg":""}')
  }
  expect(await Network.request('/friend/get_friends')).toBe(HttpErrorResponse.unexpected)
  await eventsDelivered()
  expect(invalidTokens).toBe(0)
})

test('a request that the renewal of the sign-in has overtaken is made again, and signs nobody out', async () => {
  answer = response => {
    PreferenceData.saveToken('renewed')
    reply({ code: 5, msg: '' })
    response.end('{"code":3001,"msg":""}')
  }
  expect((await Network.request('/user/get_resource_permission')).code).toBe(5)
  await eventsDelivered()
  expect(seen.map(({ headers }) => headers?.authorization)).toEqual(['secret', 'renewed'])
  expect(invalidTokens).toBe(0)
})

test.each([
  ['never comes', '', 30_000],
  ['stops in the middle', '{"code":', 30_000],
  ['takes longer than is worth the wait', '', 10_000],
])('a request whose reply %s fails, and gives its connection back', async (_, part, patience) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const asked = new Promise<ServerResponse>(resolve => (answer = resolve))
  const path = '/topic/get_session_topic_chats'
  const result = Network.request(path, {}, false, HttpRequestType.POST, { patience })
  const response = await asked
  const closed = new Promise(resolve => response.on('close', resolve))
  if (part) response.write(part)
  vi.advanceTimersByTime(patience)
  expect(await result).toBe(HttpErrorResponse.unexpected)
  await closed
})

test('only what our own server hasn’t answered is worth another try of everything', async () => {
  const lost = vi.fn<() => void>()
  onTestFinished(eventBus.on(RequestLostEvent, lost))
  await Network.download('http://127.0.0.1:1/face.jpg', '/support/a')
  await Network.request('http://127.0.0.1:1/profile', {}, true, HttpRequestType.GET)
  await eventsDelivered()
  expect(lost).not.toHaveBeenCalled()
  answer = response => response.destroy()
  await Network.request('/user/check')
  await eventsDelivered()
  expect(lost).toHaveBeenCalledOnce()
})

test('downloads of one address at the same moment each arrive whole', async () => {
  answer = response => {
    response.writeHead(200, { 'content-length': 6 }).write('abc')
    setTimeout(() => response.end('def'), 5)
  }
  const targets = ['/support/m_cache/1', '/support/m_cache/2', '/support/m_cache/3']
  const progress: number[][] = []
  const results = await Promise.all(
    targets.map((target, index) =>
      Network.download(`${originOf(other)}/a`, target, (received, total) => {
        if (index === 0) progress.push([received, total])
      }),
    ),
  )
  expect(results.map(({ code }) => code)).toEqual([0, 0, 0])
  expect(progress.at(-1)).toEqual([6, 6])
  for (const target of targets) expect(await (await phone.files.read(target)).text()).toBe('abcdef')
  expect(phone.files.contents.size).toBe(3)
})

const storage = { server: 'AliyunOSS' }
test.each([
  [403, storage, 1003, 1003],
  [404, storage, 1004, 1004],
  [500, storage, 1007, 1007],
  [404, {}, 1005, 1008],
  [206, storage, 1005, 1008],
])('a file answered with %i %o', async (status, headers, downloaded, checked) => {
  answer = response => response.writeHead(status, headers).end('refused')
  const url = `${originOf(other)}/d/a.jpg`
  expect((await Network.download(url, '/support/m_cache/a.jpg')).code).toBe(downloaded)
  expect((await Network.checkWrongUrl(url)).code).toBe(checked)
  expect(phone.files.contents.size).toBe(0)
})

test('a download cut off in the middle leaves no file', async () => {
  answer = response => {
    response.writeHead(200, { 'content-length': 6 }).write('abc')
    setTimeout(() => response.destroy(), 5)
  }
  expect(await Network.download(`${originOf(other)}/a`, '/support/a')).toBe(HttpErrorResponse.downloadError)
  expect(phone.files.contents.size).toBe(0)
})

test.each([
  ['before its first byte', ''],
  ['in the middle, however long it has been going', 'abc'],
])('a download fails when it stands still %s', async (_, bytes) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const asked = new Promise<ServerResponse>(resolve => (answer = resolve))
  let didReceive = () => {}
  const result = Network.download(`${originOf(other)}/a`, '/support/a', () => didReceive())
  const response = await asked
  for (const byte of bytes) {
    vi.advanceTimersByTime(20_000)
    response.write(byte)
    await new Promise<void>(resolve => (didReceive = resolve))
  }
  vi.advanceTimersByTime(30_000)
  expect(await result).toBe(HttpErrorResponse.downloadError)
  expect(phone.files.contents.size).toBe(0)
})

test('after a new push connection a download has less time to show a sign of life, all else its whole time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const responses: ServerResponse[] = []
  answer = response => void responses.push(response)
  const ended: string[] = []
  const end = (name: string) => () => void ended.push(name)
  let didReceive = () => {}
  const download = (name: string) =>
    Network.download(`${originOf(other)}/${name}`, `/support/${name}`, () => didReceive(), 5000)
  void download('dead').then(end('dead'))
  void download('slow').then(end('slow'))
  void Network.checkWrongUrl(`${originOf(other)}/long.mp4`).then(end('check'))
  void Network.request('/actor/think').then(end('request'))
  await expect.poll(() => responses.length).toBe(4)
  for (const time of [3000, 1000]) {
    eventBus.fire(new PushConnectedEvent())
    await eventsDelivered()
    vi.advanceTimersByTime(time)
  }
  const received = new Promise<void>(resolve => (didReceive = resolve))
  responses[seen.findIndex(({ url }) => url === '/slow')]!.write('a')
  await received
  vi.advanceTimersByTime(1000)
  await expect.poll(() => ended).toEqual(['dead'])
  vi.advanceTimersByTime(20_000)
  await eventsDelivered()
  expect(ended).toEqual(['dead'])
  vi.advanceTimersByTime(30_000)
  await expect.poll(() => ended.length).toBe(4)
})

test('checking an address fetches its headers only', async () => {
  const closed = new Promise<void>(resolve => {
    answer = response => {
      response
        .on('close', () => resolve())
        .writeHead(200, { 'content-length': 1e9 })
        .write('a')
    }
  })
  expect((await Network.checkWrongUrl(`${originOf(other)}/long.mp4`)).code).toBe(0)
  await closed
  expect((await Network.checkWrongUrl('http://127.0.0.1:1/')).code).toBe(1008)
})
