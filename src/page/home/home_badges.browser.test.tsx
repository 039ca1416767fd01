import { render } from 'preact'
import { act } from 'preact/test-utils'
import { expect, test, vi } from 'vitest'
import { NotificationCache } from '../../cache/conversations/notification_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { eventBus } from '../../eventbus/event_bus'
import { UpdateUnreadMessageNumEvent } from '../../eventbus/events'
import { soon } from '../../testing/waiting'
import { UnreadMessageNumItem } from './home_badges'

test('the badge counts messages and notices together from the start, up to two digits', async () => {
  const notices = vi.spyOn(NotificationCache, 'getUnreadNotificationCountByTypes').mockResolvedValue(9)
  const messages = vi.spyOn(SessionCache, 'unreadSessionsMessageCount').mockResolvedValue(2)
  // It counts and listens once its effects have run.
  await act(() => render(<UnreadMessageNumItem />, document.body))
  await soon(() => expect(document.body.innerText).toBe('11'))
  for (const [count, shown] of [
    [90, '99'],
    [91, '⋯'],
    [-9, ''],
  ] as const) {
    messages.mockResolvedValue(count)
    eventBus.fire(new UpdateUnreadMessageNumEvent())
    await soon(() => expect(document.body.innerText).toBe(shown))
  }
  expect(notices).toHaveBeenCalledWith([])
})
