import { page } from '../../../navigation/page_state'
import { openProfile } from '../../../widget/people/open_profile'
import { PersonRow } from '../../../widget/people/person_row'
import { FriendListLink, KeyFrame } from './key_frame'
import styles from './search.module.css'
import { SearchUserPageState } from './search_states'

export const SearchUserPage = page(SearchUserPageState, ({ state }) => (
  <KeyFrame state={state} hint="zelmar号" takesFocus>
    {!state.text && <FriendListLink />}
    <div class={styles.users}>
      {state.users?.map(user => (
        <PersonRow key={user.id} user={user} height={70} avatarSize={50} onTap={() => openProfile(user)} />
      ))}
      {state.users?.length === 0 && <p>用户不存在</p>}
    </div>
  </KeyFrame>
))
