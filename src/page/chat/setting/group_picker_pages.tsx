import { page } from '../../../navigation/page_state'
import { Next } from '../../../widget/bars'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { NoFriendsView, SyncFriendsTip } from '../../../widget/people/friend_tips'
import { PeoplePicker, type PeoplePickerProps } from '../../../widget/people/people_picker'
import {
  AddChatGroupManagersPageState,
  AddChatGroupMembersPageState,
  AddChatGroupPageState,
  RemoveChatGroupManagersPageState,
  RemoveChatGroupMembersPageState,
  type SendingPickerState,
  SetChatGroupLeaderPageState,
} from './group_picker_states'

const picker = <Args,>(
  State: new () => SendingPickerState<Args>,
  looks: Omit<PeoplePickerProps<Args, void>, 'state' | 'action'>,
) =>
  page(State, ({ state }) => (
    <>
      <PeoplePicker
        {...looks}
        state={state}
        action={
          <Next text="确定" isReady={state.selectedUserIds.length > 0} onTap={() => void state.confirm()} />
        }
      />
      {state.isSubmitting && <BusyBox />}
    </>
  ))

export const AddChatGroupPage = picker(AddChatGroupPageState, {
  title: '创建群聊',
  hasAvatarStrip: true,
  waitingView: <SyncFriendsTip />,
  emptyView: <NoFriendsView />,
})

export const AddChatGroupMembersPage = picker(AddChatGroupMembersPageState, {
  title: '添加成员',
  isSearchPinned: false,
})

export const RemoveChatGroupMembersPage = picker(RemoveChatGroupMembersPageState, {
  title: '移除成员',
  hasAvatarStrip: true,
})

export const AddChatGroupManagersPage = picker(AddChatGroupManagersPageState, {
  title: '添加管理员',
  hasAvatarStrip: true,
  look: { mark: 'tick', lockedLook: 'green' },
})

export const RemoveChatGroupManagersPage = picker(RemoveChatGroupManagersPageState, {
  title: '移除管理员',
  hasAvatarStrip: true,
})

export const SetChatGroupLeaderPage = picker(SetChatGroupLeaderPageState, {
  title: '选择群主',
  look: { mark: 'check' },
})
