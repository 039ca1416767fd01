import { StatusCache } from '../../cache/status_cache'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { UpdateUserStatusEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Status } from '../../model/status'

type Hear = (status: Status | undefined) => void

/** By user id. A list has hundreds of badges: they share one subscription, and one read a turn. */
const watchers = new Map<string, Set<Hear>>()
const waiting = new Set<string>()

/** Tells somebody's stored status, soon and after each change. */
export function watchStatus(userId: string, hear: Hear): Cancel {
  const hearers = watchers.get(userId) ?? new Set()
  watchers.set(userId, hearers.add(hear))
  ask(userId)
  return () => {
    if (hearers.delete(hear) && !hearers.size) watchers.delete(userId)
  }
}

function ask(userId: string) {
  if (!waiting.size) queueMicrotask(() => void readWaiting())
  waiting.add(userId)
}

async function readWaiting() {
  const userIds = [...waiting]
  waiting.clear()
  // A screen is still seen on its way out when the store has been closed.
  if (!account.loginUser) return
  const isCurrent = account.watch()
  const statuses = await StatusCache.queryStatusByUserIds(userIds)
  if (!isCurrent()) return
  const byUser = new Map(statuses.map(status => [status.userId, status]))
  for (const userId of userIds) for (const hear of watchers.get(userId) ?? []) hear(byUser.get(userId))
}

eventBus.on(UpdateUserStatusEvent, ({ userIds }) => {
  for (const userId of userIds) if (watchers.has(userId)) ask(userId)
})
