import { useEffect, useState } from 'preact/hooks'
import { UserCache } from '../../cache/people/user_cache'
import {
  FriendModifyEvent,
  FriendRemarkSynchronizedEvent,
  FriendRemarkUpdateEvent,
  FriendSynchronizedEvent,
} from '../../eventbus/events'
import type { ChatGroup } from '../../model/chat_group'
import type { SimpleUser, User } from '../../model/user'
import { PreferenceData } from '../../utils/preferences'
import styles from './remark_text.module.css'
import { useEvent, useRedraw } from '../use_event'

interface RemarkTextProps {
  /** Comes before the group. */
  user?: SimpleUser | User
  chatGroup?: ChatGroup
  withAt?: boolean
  /** Says under the name that the two aren't friends, if so. */
  showNotFriendTip?: boolean
}

/** The name of a person or group as the signed-in user knows it, on one line, in the style of its surroundings. */
export function RemarkText({ user, chatGroup, withAt, showNotFriendTip }: RemarkTextProps) {
  const redraw = useRedraw()
  useEvent(FriendRemarkUpdateEvent, event => user?.id === event.userId && redraw())
  useEvent(FriendRemarkSynchronizedEvent, redraw)
  if (!user) return chatGroup ? <span class={styles.name}>{chatGroup.displayName}</span> : null
  return (
    <span class={styles.user}>
      <span class={styles.name}>
        {withAt && '@'}
        {user.displayName}
      </span>
      {showNotFriendTip && <NotFriendTip key={user.id} userId={user.id} />}
    </span>
  )
}

function NotFriendTip({ userId }: { userId: string }) {
  const [isFriend, setFriend] = useState(true)
  // Until the friend list has been fetched, everybody looks like a stranger.
  const load = () =>
    void UserCache.isFriend(userId).then(isKnown =>
      setFriend(isKnown || !PreferenceData.isFriendsSync.getValue()),
    )
  useEffect(load, [])
  useEvent(FriendSynchronizedEvent, load)
  useEvent(FriendModifyEvent, load)
  return isFriend ? null : <small class={styles.tip}>(你们还不是好友)</small>
}
