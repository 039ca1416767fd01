import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent, PushDisconnectedEvent } from '../eventbus/events'
import { lookUp } from './look_up'
import { pause } from '../utils/pause'
import { HttpApi } from '../net/http_api'
import { BaseResponse } from '../net/response/base_response'
import { isUnanswered } from '../net/response/failure_code'
import { friendSync } from '../cache/people/friend_synchronisation'
import { newPhone, signIn } from '../testing/account'
import { useOwnClock } from '../testing/clock'
import { FakeServer } from '../testing/fake_server'
import { whenOnlineAgain } from './when_online'

/** Second by second, since replies are read outside of this clock. */
async function pass(seconds: number) {
  for (let second = 0; second < seconds; second++) {
    vi.advanceTimersByTime(1000)
    await new Promise(setImmediate)
  }
}

let server: FakeServer
let losses: number
/** When something was asked, in seconds since the first time. */
let times: number[]
let isKnown: boolean
let ask: () => Promise<void>

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  server = new FakeServer()
  let start = 0
  times = []
  isKnown = false
  server.answers['/speaker/get_user_spks'] = () => {
    start ||= Date.now()
    times.push((Date.now() - start) / 1000)
    if (losses-- > 0) throw new TypeError('The reply was lost')
    return { speakers: [] }
  }
  const askWhenOnline = whenOnlineAgain(() => ask())
  ask = async () => {
    const reply = await HttpApi.getUserSpeakers({ page: 1 })
    if (isUnanswered(reply)) askWhenOnline()
    else isKnown = true
  }
})

test('what was lost while the connection lasts is asked for until it is known, less and less often', async () => {
  losses = 3
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  void ask()
  await pass(60)
  expect([isKnown, times]).toEqual([true, [0, 5, 15, 35]])
})

test('a question that the server goes on refusing holds up nothing that is lost later', async () => {
  const refusal = new BaseResponse(13008, '对方还没有创建AI分身')
  const question = vi.fn<() => Promise<typeof refusal>>(async () => refusal)
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  void lookUp(question, () => {})
  await pass(1530)
  // Less and less often: the next time is minutes away.
  expect(question.mock.calls.length).toBeLessThan(12)
  losses = 1
  void ask()
  await pass(10)
  expect([isKnown, times]).toEqual([true, [0, 5]])
})

test('whatever a server in trouble has refused is asked for again though the connection lasts', async () => {
  const answers = [new BaseResponse(5000, '服务器开小差了'), { friends: [{ id: 'li', name: '李四' }] }]
  server.answers['/friend/get_friends'] = () => answers.shift()
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  void friendSync.run()
  await pass(10)
  expect(answers).toEqual([])
})

test('without a connection nothing is asked for; the next one is told of at once', async () => {
  losses = 1
  eventBus.fire(new PushDisconnectedEvent())
  await pass(1)
  void ask()
  await pass(60)
  expect(isKnown).toBe(false)
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  expect([isKnown, times]).toEqual([true, [0, 60]])
})

test.each([
  ['comes soon is the result', 0, 0, true],
  ['can only be had once the server is reached again is told then', 1, 0, undefined],
  ['takes long is told late', 0, 20, undefined],
])('an answer about a lost request that %s', async (_, lost, seconds, result) => {
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  losses = lost
  const take = vi.fn<(answer: unknown, isLate: boolean) => boolean>(() => true)
  const asking = lookUp(async () => {
    await pause(1000 * seconds)
    return HttpApi.getUserSpeakers({ page: 1 })
  }, take)
  await pass(30)
  expect(await asking).toBe(result)
  expect(take.mock.calls.map(([, isLate]) => isLate)).toEqual([!result])
})

test('nobody who has signed in since is told of it', async () => {
  losses = 1
  const take = vi.fn<() => void>()
  void lookUp(() => HttpApi.getUserSpeakers({ page: 1 }), take)
  await pass(1)
  await signIn('other')
  eventBus.fire(new PushConnectedEvent())
  await pass(1)
  expect([take.mock.calls, times]).toEqual([[], [0]])
})
