import { afterEach, expect, test, vi } from 'vitest'
import { noteServerTime, serverNowInSeconds } from './server_clock'

const hour = 3600
const start = Math.floor(Date.now() / 1000)

afterEach(() => {
  vi.useRealTimers()
  noteServerTime(new Date().toUTCString(), 0)
})

test.each([
  ['goes right', 0, hour],
  ['is put back by a day', -24 * hour, hour],
  // Its steady clock stands meanwhile.
  ['goes on while the phone sleeps', hour, 0],
])('the server’s time is known while the phone’s clock %s', (_, setForward, awake) => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: (start + 5 * hour) * 1000 })
  noteServerTime(new Date(start * 1000).toUTCString(), 0)
  vi.setSystemTime(Date.now() + setForward * 1000)
  vi.advanceTimersByTime(awake * 1000)
  expect(serverNowInSeconds()).toBe(start + hour)
})

test('a reply that was long on its way puts no clock back that is right', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: start * 1000 })
  noteServerTime(new Date().toUTCString(), 0)
  vi.advanceTimersByTime(20_000)
  noteServerTime(new Date((start + 5) * 1000).toUTCString(), 18_000)
  expect(serverNowInSeconds()).toBe(start + 20)
})
