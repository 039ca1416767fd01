import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type RunningSandbox, startSandbox } from '../../sandbox/server'
import { ChatCache } from '../cache/chat_cache'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import '../host/memory/web_socket'
import { account } from '../model/account'
import { SessionType } from '../model/enum/enums'
import type { JsonMap } from '../model/json'
import type { User } from '../model/user'
import { HttpApi } from '../net/http_api'
import { configuration } from '../utils/configuration'
import { PreferenceData } from '../utils/preferences'
import { mqttClient } from './push_client'
import { signIn, signOut, superviseSession } from './sign_in'

let sandbox: RunningSandbox
let friend: string
const onSignedOut = vi.fn<() => void>()

beforeAll(async () => {
  sandbox = await startSandbox({ controls: true, seed: 1 })
  configuration.apiOrigin = sandbox.url
  configuration.brokerUrl = `${sandbox.url.replace('http', 'ws')}/mqtt`
  installPhone(new MemoryPhone())
  superviseSession(onSignedOut)
  friend = (await control<{ id: string }[]>('people'))[0]!.id
})
afterAll(async () => {
  mqttClient.stop()
  await sandbox.close()
})

async function control<T>(name: string, body: JsonMap = {}): Promise<T> {
  const request = { method: 'POST', body: JSON.stringify(body) }
  const response = await fetch(`${sandbox.url}/sandbox/${name}`, request)
  expect(response.status).toBe(200)
  return (await response.json()) as T
}

/** The client ids of all connections so far. */
async function connections() {
  const log = await control<{ kind: string; clientId?: string }[]>('log')
  return log.filter(({ kind }) => kind === 'connect').map(({ clientId }) => clientId)
}

async function write(to: User, text: string) {
  const act = (path: string, body: JsonMap) =>
    control<{ code: number; data: JsonMap }>('as', { user: friend, path, body })
  const { data } = await act('/user/get_publish_permission', { ossPutTypes: [] })
  const session = { sessionId: to.id, sessionType: SessionType.User }
  const { code } = await act('/chat/add_text_chat', { ...session, text, requestId: data.requestId })
  expect(code).toBe(0)
}

const texts = async () =>
  (await ChatCache.loadLatestChatData(friend, 0, 1, 100)).map(({ chat }) => chat.content)

async function signInByCode() {
  const reply = await HttpApi.emailLogin({ email: 'a@example.com', verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.disconnect(true)
  return reply.user
}

test('no message is lost around a sign-out', async () => {
  mqttClient.checkConnect()
  await vi.waitFor(async () => expect(await connections()).toHaveLength(1))
  const me = await signInByCode()
  expect((await connections())[0]).toMatch(/^client_/)
  await write(me, 'before')
  await vi.waitFor(async () => expect(await texts()).toContain('before'))

  const written = ['0', '1', '2', '3', '4', '5', '6', '7', '8', '9']
  const writing = written.map(text => write(me, text))
  await Promise.race(writing)
  await signOut()
  await Promise.all(writing)
  await signInByCode()
  await vi.waitFor(async () => expect(await texts()).toEqual(expect.arrayContaining(written)))
  expect((await texts()).filter(text => written.includes(text))).toHaveLength(written.length)
})

test('a session that the server has ended leads back to a temporary identity', async () => {
  const me = account.loginUser!
  await control('revoke', { user: me.id })
  await control('drop', { to: me.id })
  await vi.waitFor(() => expect(onSignedOut).toHaveBeenCalledOnce(), 5000)
  expect([account.loginUser, PreferenceData.getToken()]).toEqual([undefined, ''])
  await vi.waitFor(async () =>
    expect((await connections()).at(-1)).toBe(`client_${PreferenceData.getTempUserId()}`),
  )
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(onSignedOut).toHaveBeenCalledOnce()
})
