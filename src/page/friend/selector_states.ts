import type { User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import type { ArgsOf } from '../../navigation/route_types'
import { sessionWith } from '../../widget/chat/open_chat'
import { PeoplePickerState } from '../../widget/people/people_picker_state'
import { friendSource } from '../../widget/people/people_sources'

/** Gives its opener the ids of the ticked friends. */
export class FriendsSelectorState extends PeoplePickerState<ArgsOf<'/friendsSelector'>, string[]> {
  protected source = () => friendSource

  override initState() {
    super.initState()
    if (!this.args.skipSelectedUserIds) this.selectedUserIds = [...this.args.selectedUserIds]
  }

  override isLocked({ id }: User, isFound: boolean): boolean {
    return !isFound && this.args.skipSelectedUserIds && this.args.selectedUserIds.includes(id)
  }

  confirm() {
    if (this.selectedUserIds.length) this.pop(this.selectedUserIds)
  }
}

/** Gives way to the conversation with the tapped friend. */
export class FriendChatSelectorState extends PeoplePickerState {
  protected source = () => friendSource

  override tap(user: User) {
    void appNavigator.pushReplacement(this, '/chat', { session: sessionWith(user) })
  }
}
