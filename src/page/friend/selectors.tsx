import { page } from '../../navigation/page_state'
import { Next } from '../../widget/bars'
import { NoFriendsView, SyncFriendsTip } from '../../widget/people/friend_tips'
import { PeoplePicker } from '../../widget/people/people_picker'
import { FriendChatSelectorState, FriendsSelectorState } from './selector_states'

export const FriendsSelector = page(FriendsSelectorState, ({ state }) => (
  <PeoplePicker
    state={state}
    title={state.args.title}
    action={<Next text={state.args.actionText} onTap={() => state.confirm()} />}
    isSearchPinned={false}
    hasFloatingBar
    waitingView={<SyncFriendsTip />}
    emptyView={<NoFriendsView />}
  />
))

export const FriendChatSelector = page(FriendChatSelectorState, ({ state }) => (
  <PeoplePicker
    state={state}
    title="选择好友"
    look={{ paddingInline: '10px 28px' }}
    isSearchPinned={false}
    hasFloatingBar
    emptyView={<NoFriendsView />}
  />
))
