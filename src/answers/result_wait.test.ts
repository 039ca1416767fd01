import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Cancel, eventBus } from '../eventbus/event_bus'
import type { Reply } from '../net/http_api/endpoint'
import { FailureCode } from '../net/response/failure_code'
import { delivered } from '../testing/delivery'
import { ResultWait } from './result_wait'

class DoneEvent {
  constructor(readonly result: string) {}
}

let wait: ResultWait<string>
let leaveScreen: Cancel
let late: string[]

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  wait = new ResultWait({ endWith: cancel => (leaveScreen = cancel) }, DoneEvent)
  late = []
})
afterEach(() => {
  leaveScreen()
  vi.useRealTimers()
})

async function push(...results: string[]) {
  for (const result of results) eventBus.fire(new DoneEvent(result))
  await delivered()
}

/** A job whose reply comes when the test says so. */
function start(
  options: { matches?: undefined; onLate?: undefined; isOurs?: (result: string) => boolean } = {},
) {
  let answer = (_reply: object) => {}
  const request = () =>
    new Promise<Reply<{ id: string; msg: string }>>(resolve => (answer = resolve as never))
  const outcome = wait.run({
    request,
    matches: (result, { id }) => result === id,
    timeout: 60_000,
    onLate: result => late.push(result),
    ...options,
  })
  const reply = async (id: string, code = 0) => {
    answer({ id, code, msg: '不行' })
    await delivered()
  }
  return { outcome, reply }
}

test.each(['before', 'after'])('the own result is found among others %s the reply', async order => {
  const { outcome, reply } = start()
  if (order === 'after') await reply('own')
  await push('other', 'own', 'own')
  await reply('own')
  expect([await outcome, late]).toEqual([{ kind: 'result', result: 'own' }, []])
})

test('a job without an id takes the first result', async () => {
  const { outcome, reply } = start({ matches: undefined })
  await push('first', 'second')
  await reply('')
  expect(await outcome).toEqual({ kind: 'result', result: 'first' })
})

test('a refusal ends the wait, and a request that throws does', async () => {
  const { outcome, reply } = start()
  await push('own')
  await reply('own', 9003)
  expect(await outcome).toEqual({ kind: 'refused', code: 9003, msg: '不行' })
  await expect(wait.run({ request: () => Promise.reject(new Error('broken')) })).rejects.toThrow('broken')
})

test.each([
  ['was pushed before the reply is lost', true, ['own'], []],
  ['is pushed soon after', true, [], ['own']],
  ['any result of a job without an id', false, ['first'], []],
])('a lost reply costs no result: %s', async (_, isKnown, before, after) => {
  const isOurs = (result: string) => result === 'own'
  const { outcome, reply } = start(isKnown ? { isOurs } : { matches: undefined })
  await push('other', ...before)
  await reply('', FailureCode.NoAnswer)
  await push(...after)
  expect(await outcome).toEqual({ kind: 'result', result: isKnown ? 'own' : 'other' })
})

test('a job that may never have begun is given up soon, and its result counts even then', async () => {
  const { outcome, reply } = start({ isOurs: result => result === 'own' })
  await reply('', FailureCode.NoAnswer)
  vi.advanceTimersByTime(10_000)
  expect(await outcome).toMatchObject({ kind: 'refused', code: FailureCode.NoAnswer })
  await push('own')
  expect(late).toEqual(['own'])
})

test('a late result is taken once, and not after the next job has begun', async () => {
  for (const id of ['taken', 'replaced']) {
    const { outcome, reply } = start()
    await reply(id)
    vi.advanceTimersByTime(60_000)
    expect(await outcome).toEqual({ kind: 'timeout' })
    if (id === 'replaced') start()
    await push(id, id)
  }
  expect(late).toEqual(['taken'])
})

test('the timer of an earlier job ends no later one', async () => {
  const first = start()
  await first.reply('first')
  vi.advanceTimersByTime(50_000)
  const second = start()
  await second.reply('second')
  vi.advanceTimersByTime(50_000)
  await push('first', 'second')
  expect([await first.outcome, await second.outcome]).toEqual([
    { kind: 'dropped' },
    { kind: 'result', result: 'second' },
  ])
})

test('a screen that has gone hears nothing, and starts nothing', async () => {
  const { outcome, reply } = start()
  leaveScreen()
  await reply('own')
  const request = vi.fn<() => Promise<Reply>>()
  expect([await outcome, await wait.run({ request })]).toEqual([{ kind: 'dropped' }, { kind: 'dropped' }])
  expect(request).not.toHaveBeenCalled()
  expect(vi.getTimerCount()).toBe(0)
})
