import { GroupCache } from '../../../cache/people/group_cache'
import { GroupsChangeEvent } from '../../../eventbus/events'
import type { Group } from '../../../model/group'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { showErrorSnackBar } from '../../../utils/message'
import { PreferenceData } from '../../../utils/preferences'

/** The user's friend groups, as they are now. */
abstract class FriendGroupsState<Args = void, Result = void> extends PageState<Args, Result> {
  @state accessor groups: Group[] = []
  /** The server has told of them: no groups now mean that there are none. */
  @state accessor isLoaded = false

  override initState() {
    this.listen(GroupsChangeEvent, () => void this.loadGroups())
    void this.loadGroups()
    // The first download may not have begun yet, or may have failed.
    void GroupCache.syncGroups()
  }

  async loadGroups() {
    const isLoaded = PreferenceData.isGroupsSync.getValue()
    this.groups = await GroupCache.getGroups()
    this.isLoaded = isLoaded
  }

  addGroup = () => appNavigator.push('/addGroup')

  editGroup = (group: Group) => appNavigator.push('/editGroup', { group })
}

export class GroupListPageState extends FriendGroupsState {
  /** The row goes at once, and comes back as the last one if the server refuses. */
  async deleteGroup(group: Group) {
    const others = () => this.groups.filter(({ id }) => id !== group.id)
    this.groups = others()
    if (await GroupCache.deleteGroup(group)) return
    this.groups = [...others(), group]
    showErrorSnackBar(`删除分组${group.name}失败`)
  }
}

/** Gives its opener the ids of the ticked groups. */
export class GroupsSelectorState extends FriendGroupsState<{ selectedGroupIds: string[] }, string[]> {
  /** In the order of ticking. An id that was given need not belong to a group any more. */
  @state accessor selectedGroupIds: string[] = []

  override initState() {
    super.initState()
    this.selectedGroupIds = [...this.args.selectedGroupIds]
  }

  toggle({ id }: Group) {
    const ids = this.selectedGroupIds
    this.selectedGroupIds = ids.includes(id) ? ids.filter(other => other !== id) : [...ids, id]
  }

  confirm() {
    if (this.selectedGroupIds.length) this.pop(this.selectedGroupIds)
  }
}
