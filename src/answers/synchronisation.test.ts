import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import { account } from '../model/account'
import { User } from '../model/user'
import type { Reply } from '../net/http_api/endpoint'
import { BaseResponse } from '../net/response/base_response'
import { installMessenger } from '../utils/message'
import { PrefEntity } from '../utils/pref_entity'
import { Database, insertStatement } from '../cache/database/database'
import { setDb } from '../cache/database/open_database'
import { Synchronisation } from './synchronisation'
import { storeReply } from '../cache/database/store_reply'

class DoneEvent {}
const flag = new PrefEntity<boolean>('isDone', false)
const done = () => new BaseResponse(0, '', ['张三'])
let shown: string[]
let phone: MemoryPhone
let database: Database

beforeEach(async () => {
  installPhone((phone = new MemoryPhone()))
  installMessenger({ showSnackBar: text => shown.push(text), showToast() {} })
  shown = []
  await signIn('a')
})

async function signIn(user: string) {
  account.changed()
  flag.reset()
  database = new Database(await phone.openDatabase(user))
  await database.execute('CREATE TABLE IF NOT EXISTS name (name TEXT UNIQUE)')
  setDb(database)
}

const names = async () => (await database.query('name')).map(({ name }) => name)

function synchronisation(request: () => Promise<BaseResponse>) {
  const seen: unknown[] = []
  const fetch = storeReply(request as () => Promise<Reply>, reply => [
    { sql: 'DELETE FROM name' },
    ...(reply.data as string[]).map(name => insertStatement('name', { name })),
  ])
  const load = async () => void seen.push(await names())
  const sync = new Synchronisation({ flag, fetch, load, event: DoneEvent, errorText: '出错！' })
  const heard = new Promise(resolve => {
    eventBus.on(DoneEvent, () => resolve({ seen: [...seen], isRunning: sync.isRunning }))
  })
  return { sync, seen, heard }
}

test('fetches once, loads from then on, and announces only what has been loaded', async () => {
  let requests = 0
  const { sync, seen, heard } = synchronisation(async () => (requests++, done()))
  await Promise.all([sync.run(), sync.run()])
  expect(await heard).toEqual({ seen: [['张三']], isRunning: false })
  await sync.run()
  expect(requests).toBe(1)
  expect(seen).toEqual([['张三'], ['张三']])
})

test('a setting that an update has added is fetched, though the phone has had all others', async () => {
  const added = new PrefEntity<boolean>('added by an update', false)
  const fetch = vi.fn<() => Promise<boolean>>(async () => (added.setVal(true), true))
  const sync = new Synchronisation({ flag, entries: [flag, added], fetch })
  flag.setVal(true)
  for (const _ of ['the first start', 'the next']) await sync.run()
  expect([added.getValue(), fetch.mock.calls.length]).toEqual([true, 1])
})

test('a refusal is silent, a broken reply is told, and neither touches what was there', async () => {
  await database.insert('name', { name: '李四' })
  const replies = [
    new BaseResponse(1001, ''),
    new BaseResponse(0, '', ['王五', '王五']),
    new BaseResponse(0, ''),
  ]
  const { sync } = synchronisation(async () => replies.shift() ?? done())
  for (const told of [0, 1, 2]) {
    await sync.run()
    expect(shown).toHaveLength(told)
    expect(await names()).toEqual(['李四'])
    expect(flag.getValue()).toBe(false)
  }
  await sync.run()
  expect(await names()).toEqual(['张三'])
})

test('a repeat for which nobody has asked fails silently', async () => {
  account.loginUser = new User()
  onTestFinished(() => (account.loginUser = undefined))
  const fetch = vi.fn<() => Promise<boolean>>().mockRejectedValue(new Error('Refused'))
  const sync = new Synchronisation({ flag, fetch, errorText: '出错！' })
  await sync.run()
  for (const times of [2, 3]) {
    eventBus.fire(new PushConnectedEvent())
    await expect.poll(() => fetch.mock.calls.length).toBe(times)
  }
  // After a change whose reply was lost, of which the user has been told.
  await sync.runAnew()
  expect(shown).toEqual(['出错！'])
})

test("a reply that comes after the next sign-in is dropped, and doesn't hold up the new user", async () => {
  let answerFirst!: (reply: BaseResponse) => void
  const replies = [new Promise<BaseResponse>(resolve => (answerFirst = resolve))]
  const { sync } = synchronisation(async () => replies.shift() ?? new BaseResponse(0, '', ['新朋友']))
  const first = sync.run()
  await signIn('b')
  expect(sync.isRunning).toBe(false)
  answerFirst(done())
  await first
  expect([await names(), flag.getValue(), shown]).toEqual([[], false, []])
  await sync.run()
  expect(await names()).toEqual(['新朋友'])
})

test('what is asked anew during a run is newer than what that had asked for', async () => {
  let answerFirst!: (reply: BaseResponse) => void
  const replies = [new Promise<BaseResponse>(resolve => (answerFirst = resolve))]
  const { sync } = synchronisation(async () => replies.shift() ?? new BaseResponse(0, '', ['新朋友']))
  void sync.run()
  const anew = sync.runAnew()
  answerFirst(done())
  await anew
  expect([await names(), flag.getValue()]).toEqual([['新朋友'], true])
})
