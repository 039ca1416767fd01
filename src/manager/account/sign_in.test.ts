import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TestControls } from '../../../sandbox/test_controls'
import { account } from '../../model/account'
import { storedChats } from '../../testing/conversation'
import { PreferenceData } from '../../utils/preferences'
import { mqttClient } from '../messages/push_client'
import { signOut, superviseSession } from './sign_in'
import { startTestApp } from '../../testing/app'
import { hearMessages } from '../../testing/messages'
import { signInByCode } from '../../testing/sign_in'
import { soon } from '../../testing/waiting'

let server: TestControls
let close: () => Promise<void>
let friend: string
const onSignedOut = vi.fn<() => void>()

beforeAll(async () => {
  ;({ server, close } = await startTestApp())
  superviseSession(onSignedOut)
  friend = (await server.people())[0]!.id
})
afterAll(() => close())

/** The client ids of all connections so far. */
const connections = async () => (await server.log('connect')).map(({ clientId }) => clientId)

const texts = async () => (await storedChats(friend)).map(({ chat }) => chat.content)

test('no message is lost around a sign-out', async () => {
  mqttClient.checkConnect()
  await soon(async () => expect(await connections()).toHaveLength(1))
  const me = await signInByCode('a@example.com')
  expect((await connections())[0]).toMatch(/^client_/)
  await server.write(friend, me.id, 'before')
  await soon(async () => expect(await texts()).toContain('before'))

  const written = ['0', '1', '2', '3', '4', '5', '6', '7', '8', '9']
  const writing = written.map(text => server.write(friend, me.id, text))
  await Promise.race(writing)
  await signOut()
  await Promise.all(writing)
  await signInByCode('a@example.com')
  await soon(async () => expect(await texts()).toEqual(expect.arrayContaining(written)))
  expect((await texts()).filter(text => written.includes(text))).toHaveLength(written.length)
})

test('a session that the server has ended is explained, and leads back to a temporary identity', async () => {
  const said = hearMessages()
  const me = account.loginUser!
  await server.ask('revoke', { user: me.id })
  await server.drop(me.id)
  await soon(() => expect(onSignedOut).toHaveBeenCalledOnce())
  expect([account.loginUser, PreferenceData.getToken()]).toEqual([undefined, ''])
  await soon(async () =>
    expect((await connections()).at(-1)).toBe(`client_${PreferenceData.getTempUserId()}`),
  )
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(onSignedOut).toHaveBeenCalledOnce()
  expect(said).toEqual(['登录过期'])
})
