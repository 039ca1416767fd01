import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Aedes, type Client } from 'aedes'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createWebSocketStream, WebSocketServer } from 'ws'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import '../host/memory/web_socket'
import { User } from '../model/user'
import { configuration } from '../utils/configuration'
import { decryptByAES, encryptByAES } from '../utils/encrypt'
import { PreferenceData } from '../utils/preferences'
import { soon } from '../testing/waiting'
import { MQTTClient } from './mqtt_client'
import type { MessageHandler } from './push_connection'

/** An API with a push broker that isn't ours. It subscribes each client by itself, as the real one does. */
async function startServer() {
  const broker = await Aedes.createBroker()
  const requests: string[] = []
  const connects: unknown[] = []
  const acknowledged: string[] = []
  const server = createServer(async (request, response) => {
    let body = ''
    for await (const chunk of request) body += chunk
    requests.push(`${request.url} ${body}`)
    const data = encryptByAES(JSON.stringify(replies.tempLogin))
    response.end(JSON.stringify({ code: replies.code, msg: '', data }))
  })
  const replies = { code: 0, tempLogin: { tempUserId: 't9', tempToken: 'tt9' }, isRefused: false }
  broker.authenticate = (client, userName, password, done) => {
    connects.push([client.id, userName, String(password)])
    done(null, !replies.isRefused)
  }
  /** The broker counts a client as connected a moment earlier, when a push would still miss it. */
  const subscribers: Client[] = []
  broker.on('clientReady', (client: Client) =>
    client.subscribe({ topic: client.id, qos: 1 }, () => void subscribers.push(client)),
  )
  broker.on('ack', (packet, client) => {
    if (packet && 'payload' in packet)
      acknowledged.push(`${client.id} ${decryptByAES(String(packet.payload))}`)
  })
  const sockets = new WebSocketServer({ server, path: '/mqtt' })
  sockets.on('connection', (socket, request) => {
    const stream = createWebSocketStream(socket)
    stream.on('error', () => {})
    broker.handle(stream, request)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', () => resolve()))
  configuration.apiOrigin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  configuration.brokerUrl = `${configuration.apiOrigin.replace('http', 'ws')}/mqtt`
  return {
    requests,
    connects,
    acknowledged,
    replies,
    push(topic: string, text: string) {
      const payload = encryptByAES(text)
      broker.publish({ cmd: 'publish', topic, payload, qos: 1, retain: false, dup: false }, () => {})
    },
    dropAll: () => sockets.clients.forEach(socket => socket.terminate()),
    isAnyOpen: () => sockets.clients.size > 0,
    subscribed: () => subscribers.filter(({ closed }) => !closed).length,
    async close() {
      await new Promise<void>(resolve => broker.close(() => resolve()))
      sockets.close()
      server.close().closeAllConnections()
    },
  }
}

let server: Awaited<ReturnType<typeof startServer>>
let client: MQTTClient
const received: string[] = []
let handle: MessageHandler
let load: () => Promise<MessageHandler>

beforeEach(async () => {
  installPhone(new MemoryPhone())
  PreferenceData.cleanUserInfo()
  server = await startServer()
  received.length = 0
  handle = async () => true
  load = async () => text => {
    received.push(text)
    return handle(text)
  }
  client = new MQTTClient(() => load())
})
afterEach(async () => {
  vi.useRealTimers()
  client.stop()
  await server.close()
})

function signIn(id = 'u1') {
  PreferenceData.saveToken('secret')
  PreferenceData.saveUserInfo(User.of({ id, name: '张三' }))
  PreferenceData.loadLoginUser()
}
const connection = (count: number) => soon(() => expect(server.connects).toHaveLength(count))
const { setTimeout } = globalThis
/** In real time, also while the clock stands still. */
const settled = () => new Promise(resolve => setTimeout(resolve, 10))
async function until(isSo: () => boolean) {
  while (!isSo()) await settled()
}
const subscribed = () => soon(() => expect(server.subscribed()).toBe(1))

test('before sign-in it connects under a temporary identity, after it as the user', async () => {
  client.disconnect(true)
  client.checkConnect()
  await connection(1)
  expect(server.requests).toEqual(['/login/temp_login {"tempUserId":"","tempToken":""}'])
  expect([PreferenceData.getTempUserId(), PreferenceData.getTempToken()]).toEqual(['t9', 'tt9'])
  signIn()
  client.disconnect()
  client.disconnect(true)
  await connection(2)
  expect(server.connects).toEqual([
    ['client_t9', 't9-zelmar', 'tt9'],
    ['client_u1', 'u1-zelmar', 'secret'],
  ])
})

test('without a fresh temporary identity it doesn’t connect, and asks again later', async () => {
  PreferenceData.saveTempUserData('old', 'old')
  server.replies.code = 7
  client.checkConnect()
  await soon(() => expect(server.requests).toHaveLength(1))
  expect(server.connects).toEqual([])
  server.replies.code = 0
  await connection(1)
  expect(server.connects).toEqual([['client_t9', 't9-zelmar', 'tt9']])
})

test('each message is acknowledged after its own handler; the others come again', async () => {
  signIn()
  const finish = new Map<string, (isDone: boolean) => void>()
  handle = text => new Promise(resolve => finish.set(text, resolve))
  client.checkConnect()
  await subscribed()
  const long = '长'.repeat(100_000)
  for (const text of ['a', 'b', long]) server.push('client_u1', text)
  await soon(() => expect(received).toEqual(['a', 'b', long]))
  finish.get('b')!(true)
  await soon(() => expect(server.acknowledged).toEqual(['client_u1 b']))

  server.dropAll()
  // Its connection is gone: on the next one this number may belong to another message.
  finish.get('a')!(true)
  await connection(2)
  await soon(() => expect(received.slice(3)).toEqual(['a', long]))
  expect(server.requests).toEqual(['/user/check {}'])
  expect(server.acknowledged).toEqual(['client_u1 b'])
  finish.get('a')!(false)
  finish.get(long)!(true)
  await soon(() => expect(server.acknowledged).toEqual(['client_u1 b', `client_u1 ${long}`]))
})

test('what couldn’t be handled comes again when the user returns, without an end of the connection', async () => {
  signIn()
  handle = async text => text !== 'a' || received.filter(other => other === 'a').length > 1
  client.checkConnect()
  await subscribed()
  for (const text of ['a', 'b']) server.push('client_u1', text)
  await soon(() => expect(server.acknowledged).toEqual(['client_u1 b']))
  client.checkConnect()
  await soon(() => expect(server.acknowledged).toEqual(['client_u1 b', 'client_u1 a']))
  client.checkConnect()
  await settled()
  expect(server.connects).toHaveLength(2)
})

test('a message waits for the code that acts on it; if that can’t be had, it comes on the next connection', async () => {
  signIn()
  const loaded = load
  let fail!: () => void
  load = () => new Promise((_, reject) => (fail = () => reject(new TypeError('Failed to fetch'))))
  client.checkConnect()
  await subscribed()
  server.push('client_u1', 'a')
  load = loaded
  fail()
  await soon(() => expect(server.acknowledged).toEqual(['client_u1 a']))
  expect(server.connects).toHaveLength(2)
})

test('a message that waits for that code doesn’t become the next user’s', async () => {
  signIn('u1')
  const handler = await load()
  let come!: () => void
  const code = new Promise<MessageHandler>(resolve => (come = () => resolve(handler)))
  load = () => code
  client.checkConnect()
  await subscribed()
  server.push('client_u1', 'a')
  await settled()
  signIn('u2')
  client.disconnect(true)
  await connection(2)
  come()
  await settled()
  expect(received).toEqual([])
  await subscribed()
  server.push('client_u2', 'b')
  await soon(() => expect(received).toEqual(['b']))
})

test('each connection that is made tells of itself: what failed before is asked for again', async () => {
  let told = 0
  onTestFinished(eventBus.on(PushConnectedEvent, () => told++))
  signIn()
  client.checkConnect()
  await soon(() => expect(told).toBe(1))
  server.dropAll()
  await soon(() => expect(told).toBe(2))
})

test('a refused connection tells nothing, and is tried again after ever longer pauses', async () => {
  let told = 0
  onTestFinished(eventBus.on(PushConnectedEvent, () => told++))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const random = vi.spyOn(Math, 'random').mockReturnValue(1)
  onTestFinished(() => random.mockRestore())
  signIn()
  server.replies.isRefused = true
  client.checkConnect()
  for (const [index, pause] of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000].entries()) {
    await until(() => server.connects.length > index && !server.isAnyOpen())
    vi.advanceTimersByTime(pause - 1)
    await settled()
    expect(server.connects).toHaveLength(index + 1)
    vi.advanceTimersByTime(1)
  }
  expect(told).toBe(0)
})

test('a connection that is open but dead is noticed when the user returns', async () => {
  const silent = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  const connackAndNoMore = Buffer.of(0x20, 2, 0, 0)
  const arrived: number[] = []
  silent.on('connection', socket => {
    socket.on('message', data => {
      const type = (data as Buffer)[0]! >> 4
      arrived.push(type)
      if (type === 1) socket.send(connackAndNoMore)
    })
  })
  await once(silent, 'listening')
  configuration.brokerUrl = `ws://127.0.0.1:${(silent.address() as AddressInfo).port}`
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  signIn()
  client.checkConnect()
  await until(() => arrived.length === 1)
  await settled()
  vi.advanceTimersByTime(60_000)
  client.checkConnect()
  await until(() => arrived.length === 2)
  vi.advanceTimersByTime(5000)
  await until(() => arrived.length === 3)
  vi.advanceTimersByTime(1000)
  await until(() => arrived.length === 4)
  const [connect, ping, disconnect] = [1, 12, 14]
  expect(arrived).toEqual([connect, ping, disconnect, connect])
  client.stop()
  silent.close()
})

test('a connection that takes long to open is awaited, though the user returns meanwhile', async () => {
  let open: (() => void) | undefined
  const slow = new WebSocketServer({
    host: '127.0.0.1',
    port: 0,
    verifyClient: (_, accept) => (open = () => accept(true)),
  })
  await once(slow, 'listening')
  configuration.brokerUrl = `ws://127.0.0.1:${(slow.address() as AddressInfo).port}`
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  signIn()
  client.checkConnect()
  await until(() => open !== undefined)
  client.checkConnect()
  vi.advanceTimersByTime(14_000)
  await settled()
  open!()
  for (let tries = 0; tries < 100 && !slow.clients.size; tries++) await settled()
  expect(slow.clients.size).toBe(1)
  client.stop()
  slow.close()
})
