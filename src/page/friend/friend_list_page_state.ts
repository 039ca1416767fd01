import { UserCache } from '../../cache/people/user_cache'
import { FriendModifyEvent, FriendRemarkSynchronizedEvent, HomePageChangeEvent } from '../../eventbus/events'
import { PageType } from '../../model/enum/app_state'
import { lightMode } from '../../utils/system_bars'
import { downloadIfMissing, PeopleListState } from '../../widget/people/people_list_state'
import type { PeopleSource } from '../../widget/people/people_sources'

/** Unlike the pickers' friends, these include the user and the official accounts. */
const allFriends: PeopleSource = {
  load: () => UserCache.getFriends(),
  find: key => UserCache.queryFriendByKey(key),
  isFriends: true,
}

export class FriendListPageState extends PeopleListState {
  readonly isFromHome: boolean = false
  protected source = () => allFriends

  override initState() {
    lightMode()
    super.initState()
    for (const change of [FriendModifyEvent, FriendRemarkSynchronizedEvent])
      this.listen(change, () => void this.reload())
    this.listen(HomePageChangeEvent, ({ pageType }) => pageType === PageType.Friend && downloadIfMissing())
  }

  override didPopNext() {
    if (this.isInFront) downloadIfMissing()
  }
}

export class FriendTabState extends FriendListPageState {
  override readonly isFromHome = true
}
