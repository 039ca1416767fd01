import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newPhone } from '../../testing/account'
import { FakeServer } from '../../testing/fake_server'
import { InvitationCodeInfo } from '../../net/response/account_responses'
import { formatAge, formatTime, InvitationStatusState } from './invitation_status_state'

beforeEach(async () => {
  await newPhone()
  new FakeServer()
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

test('times read as people say them', () => {
  expect([3601, 3599, 59].map(formatTime)).toEqual(['01:00:01', '59:59', '00:59'])
  expect([59, 125, -5].map(age => formatAge(String(1000 - age), 1000))).toEqual(['1秒', '2分钟', '1秒'])
})

test('an invitation code expires on a phone that slept, too', () => {
  const invitationCode = InvitationCodeInfo.of({ code: 'code', validDuration: 3600 })
  const pop = vi.fn<() => void>()
  const status = new InvitationStatusState().start({ invitationCode, users: [], inviteUsersInfo: [] }, pop)
  vi.advanceTimersByTime(1000)
  expect([status.remainingSeconds, pop.mock.calls.length]).toEqual([3599, 0])
  vi.setSystemTime(Date.now() + 3_599_000)
  vi.advanceTimersByTime(1000)
  expect(pop).toHaveBeenCalled()
  status.end()
})
