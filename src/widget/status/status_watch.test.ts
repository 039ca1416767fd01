import { expect, test, vi } from 'vitest'
import { StatusCache } from '../../cache/status_cache'
import { eventBus } from '../../eventbus/event_bus'
import { UpdateUserStatusEvent } from '../../eventbus/events'
import { Status } from '../../model/status'
import { newPhone, signIn } from '../../testing/account'
import { watchStatus } from './status_watch'

const store = (userId: string, condition: string) =>
  StatusCache.insertOrUpdateStatus([Status.of({ id: userId + condition, userId, condition })])

test('the badges of one turn share a read, and a change reaches only those of its person', async () => {
  await newPhone()
  await signIn('zhang')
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
