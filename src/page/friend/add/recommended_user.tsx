import type { SimpleUser } from '../../../model/user'
import { Header } from '../../../widget/avatars/header'
import { AddFriendButton } from '../../../widget/people/add_friend_button'
import styles from './add.module.css'

/** Somebody who could be a friend; its class makes a row or a card of it. */
export const RecommendedUser = ({ user, class: className }: { user: SimpleUser; class?: string }) => (
  <div class={className} role="group" aria-label={user.displayName}>
    <Header avatar={user.avatarThumbnail} size={45} />
    <span class={styles.name}>{user.displayName}</span>
    <AddFriendButton user={user} width={70} height={32} />
  </div>
)
