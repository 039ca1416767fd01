import type { SimpleUser } from '../../model/user'
import { SplitLine } from '../../widget/bars'
import { AddFriendButton } from '../../widget/people/add_friend_button'
import { openProfile } from '../../widget/people/open_profile'
import { PersonRow } from '../../widget/people/person_row'

/** With its line. */
export const userRowHeight = 66

/** Somebody who has to do with a post: the row leads to the profile, and a stranger can be made a friend. */
export const UserRow = ({ user, avatarTakesTap = true }: { user: SimpleUser; avatarTakesTap?: boolean }) => (
  <>
    <PersonRow
      user={user}
      height={userRowHeight - 1}
      avatarTakesTap={avatarTakesTap}
      trailing={<AddFriendButton user={user} width={70} height={30} />}
      onTap={() => openProfile(user)}
    />
    <SplitLine margin="0 0 0 77px" />
  </>
)
