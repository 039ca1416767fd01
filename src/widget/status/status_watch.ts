import { StatusCache } from '../../cache/people/status_cache'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { UpdateUserStatusEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Status } from '../../model/status'
import { redrawAt } from '../text/time_label'

type Hear = (status: Status | undefined) => void

/** By user id. A list has hundreds of badges: they share one subscription, and one read a turn. */
const watchers = new Map<string, Set<Hear>>()
const waiting = new Set<string>()

/** Tells what status somebody has, soon, after each change, and when it has run out. */
export function watchStatus(userId: string, hear: Hear): Cancel {
  let callOff = () => {}
  const tell: Hear = status => {
    callOff()
    const isOver = !status || status.isExpired
    if (!isOver) callOff = redrawAt(status.endsAt, () => tell(status))
    hear(isOver ? undefined : status)
  }
  const hearers = watchers.get(userId) ?? new Set()
  watchers.set(userId, hearers.add(tell))
  ask(userId)
  return () => {
    callOff()
    if (hearers.delete(tell) && !hearers.size) watchers.delete(userId)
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
