import { useEffect, useMemo, useState } from 'preact/hooks'
import { NotificationCache } from '../../cache/conversations/notification_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { UnreadFriendMediaCountEvent, UpdateUnreadMessageNumEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { drawingTime } from '../../utils/pause'
import { PreferenceData } from '../../utils/preferences'
import { shortCount } from '../../widget/short_count'
import { useEvent } from '../../widget/use_event'
import styles from './home_page.module.css'

export interface BadgeProps {
  /** Its tab is described by it. */
  id?: string
}

/** How many messages and notices wait. */
export function UnreadMessageNumItem({ id }: BadgeProps) {
  const [count, setCount] = useState(0)
  // The stores close at sign-out, a moment before the home screen goes.
  const isAccount = useMemo(() => account.watch(), [])
  const load = () => {
    if (!isAccount()) return
    const counts = [
      SessionCache.unreadSessionsMessageCount(),
      NotificationCache.getUnreadNotificationCountByTypes([]),
    ]
    void Promise.all(counts).then(
      ([messages, notices]) => setCount(messages! + notices!),
      error => {
        if (isAccount()) throw error
      },
    )
  }
  // The conversation list, which tells of changes, may not have been opened yet. If it is, its rows come first.
  useEffect(() => {
    const timer = setTimeout(load, drawingTime)
    return () => clearTimeout(timer)
  }, [])
  useEvent(UpdateUnreadMessageNumEvent, load)
  if (!count) return null
  return (
    <span id={id} class={styles.count} aria-label={`${count}条未读`}>
      {shortCount(count)}
    </span>
  )
}

/** Friends have posted something new. */
export function UnreadFriendMediaCountItem({ id }: BadgeProps) {
  const [count, setCount] = useState(0)
  const load = () => setCount(PreferenceData.unreadFriendMediaCount.getValue())
  useEffect(load, [])
  useEvent(UnreadFriendMediaCountEvent, load)
  return count ? <span id={id} class={styles.dot} aria-label="有新动态" /> : null
}
