import type { User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { BackBar } from '../../widget/back_arrow'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { CustomIconButton } from '../../widget/icons/custom_icon_button'
import { IconType } from '../../widget/icons/icon_type'
import { LetterList } from '../../widget/people/letter_list'
import { openProfile } from '../../widget/people/open_profile'
import { PersonRow } from '../../widget/people/person_row'
import { SearchBar, SearchFrame } from '../../widget/people/search_views'
import { EntryRow } from './entry_row'
import styles from './friend.module.css'
import { FriendListPageState, FriendTabState } from './friend_list_page_state'

const contactItem = (user: User) => (
  <PersonRow
    user={user}
    avatarSize={40}
    gap={10}
    paddingInline="16px 32px"
    isBrief
    showsStatus
    avatarTakesTap
    onTap={() => openProfile(user)}
  />
)

const barButton = { size: 54, iconColor: '#000', strokeWidth: 1.5 }

const Actions = () => (
  <div class={styles.barButtons}>
    <CustomIconButton
      {...barButton}
      iconType={IconType.AddChatGroup}
      label="创建群聊"
      onPressed={() => void appNavigator.push('/addChatGroup', { selectedUsers: [] })}
    />
    <CustomIconButton
      {...barButton}
      iconType={IconType.AddPerson}
      label="添加好友"
      onPressed={() => void appNavigator.push('/addFriend')}
    />
  </div>
)

const GroupsRow = () => (
  <div class={styles.groupsRow}>
    <EntryRow
      text="分组"
      icon={<CustomIcon iconType={IconType.Group} iconWidth={20} iconColor="#fff" strokeWidth={1.8} />}
      onTap={() => void appNavigator.push('/groupList')}
    />
  </div>
)

function FriendList({ state }: { state: FriendListPageState }) {
  const { search, isWaiting } = state
  return (
    <main class={styles.page}>
      <BackBar
        onBack={state.isFromHome ? undefined : () => state.pop()}
        title="好友"
        actions={<Actions />}
        backgroundColor="#ffffffb3"
      />
      <SearchFrame search={search} row={contactItem} hidesResults={isWaiting}>
        <LetterList
          people={state.people}
          row={contactItem}
          above={
            <>
              <SearchBar search={search} />
              {!isWaiting && <GroupsRow />}
            </>
          }
          below={!isWaiting && <div class={styles.roomForLastLetter} />}
          hasFloatingBar
          hidesStrip={search.isKeyboardVisible}
        />
      </SearchFrame>
    </main>
  )
}

export const FriendListPage = page(FriendListPageState, FriendList)
export const FriendTab = page(FriendTabState, FriendList)
