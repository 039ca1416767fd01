import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { StatusCache } from '../../cache/people/status_cache'
import { eventBus } from '../../eventbus/event_bus'
import { UpdateUserStatusEvent } from '../../eventbus/events'
import { Status } from '../../model/status'
import { nowInSeconds } from '../../model/time'
import { newPhone, signIn } from '../../testing/account'
import { play, useOwnClock } from '../../testing/clock'
import { pause } from '../../utils/pause'
import { watchStatus } from './status_watch'

const days = 40

const store = (userId: string, condition: string) => {
  const times = { createdAt: nowInSeconds(), expiration: days * 86_400 }
  return StatusCache.insertOrUpdateStatus([
    Status.of({ id: userId + condition, userId, condition, ...times }),
  ])
}

beforeEach(async () => {
  await newPhone()
  await signIn('zhang')
})

test('a status is shown until it runs out', async () => {
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  await store('li', '[开心]')
  const heard: unknown[] = []
  onTestFinished(watchStatus('li', status => heard.push(status?.condition)))
  // No timer lasts for 40 days.
  for (let day = 0; day < days; day++) await play(pause(86_400_000))
  expect(heard).toEqual(['[开心]'])
  await play(pause(2000))
  expect(heard).toEqual(['[开心]', undefined])
})

test('the badges of one turn share a read, and a change reaches only those of its person', async () => {
  await store('li', '[开心]')
  const read = vi.spyOn(StatusCache, 'queryStatusByUserIds')
  const heard: string[] = []
  const [endFirst] = ['li', 'li', 'wang'].map(id =>
    watchStatus(id, status => heard.push(id + (status?.condition ?? ''))),
  )
  await expect.poll(() => heard).toEqual(['li[开心]', 'li[开心]', 'wang'])

  heard.length = 0
  endFirst!()
  await store('li', '[摸鱼]')
  eventBus.fire(new UpdateUserStatusEvent(['li', 'nobody']))
  await expect.poll(() => heard).toEqual(['li[摸鱼]'])
  expect(read.mock.calls).toEqual([[['li', 'wang']], [['li']]])
})
