import { GroupCache } from '../../cache/people/group_cache'
import { UserCache } from '../../cache/people/user_cache'
import { MediaPermissionType } from '../../model/enum/enums'
import { appNavigator } from '../../navigation/navigator'
import { PageState } from '../../navigation/page_state'
import type { MediaPermissionChoice } from '../../navigation/route_types'

/** One of the four lists of ids. */
export type IdList = Exclude<keyof MediaPermissionChoice, 'permissionType'>

/** So many of a list are named under its row. */
const namedCount = 20

const friends = {
  label: '选择好友',
  namesOf: async (ids: string[]) => (await UserCache.queryFriendByIds(ids)).map(user => user.displayName),
  pick: (selectedUserIds: string[]) =>
    appNavigator.push('/friendsSelector', {
      selectedUserIds,
      title: '选择好友',
      actionText: '确定',
      skipSelectedUserIds: false,
    }),
}

const groups = {
  label: '选择分组',
  namesOf: async (ids: string[]) => (await GroupCache.queryGroupByIds(ids)).map(group => group.name),
  pick: (selectedGroupIds: string[]) => appNavigator.push('/groupsSelector', { selectedGroupIds }),
}

/** What the ids of each list stand for. */
export const pickers = {
  readableFriendIds: friends,
  readableGroupIds: groups,
  unReadableFriendIds: friends,
  unReadableGroupIds: groups,
}

const listsOfKind: Partial<Record<MediaPermissionType, IdList[]>> = {
  [MediaPermissionType.SomeFriendsReadable]: ['readableFriendIds', 'readableGroupIds'],
  [MediaPermissionType.SomeFriendsUnReadable]: ['unReadableFriendIds', 'unReadableGroupIds'],
}

/** Chooses who will see a post. Each kind keeps its people while another is chosen, and all are handed back. */
export class MediaPermissionPageState extends PageState<MediaPermissionChoice, MediaPermissionChoice> {
  choice!: MediaPermissionChoice
  readonly summaries: Partial<Record<IdList, string>> = {}

  override initState() {
    this.choice = { ...this.args }
    for (const list of Object.values(listsOfKind).flat()) void this.#summarise(list)
  }

  /** Those of the chosen kind; none unless it names people. */
  get lists(): IdList[] {
    return listsOfKind[this.choice.permissionType] ?? []
  }

  select(kind: MediaPermissionType) {
    this.choice.permissionType = kind
    this.redraw()
  }

  async pick(list: IdList) {
    const ids = await pickers[list].pick([...this.choice[list]])
    if (!ids) return
    this.choice[list] = ids
    await this.#summarise(list)
  }

  confirm() {
    const { choice, lists } = this
    const namesNobody = lists.length > 0 && lists.every(list => !choice[list].length)
    if (choice.permissionType !== MediaPermissionType.UnKnown && !namesNobody) this.pop(choice)
  }

  async #summarise(list: IdList) {
    const names = await pickers[list].namesOf(this.choice[list].slice(0, namedCount))
    this.summaries[list] = names.join('、')
    this.redraw()
  }
}
