import { UserCache } from '../../cache/user_cache'
import { FriendModifyEvent, FriendRemarkSynchronizedEvent, HomePageChangeEvent } from '../../eventbus/events'
import { PageType } from '../../model/enum/app_state'
import { PreferenceData } from '../../utils/preferences'
import { lightMode } from '../../utils/system_bars'
import { PeopleListState } from '../../widget/people/people_list_state'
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
    downloadIfMissing()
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

/** The first download may not have begun yet, or may have failed. */
function downloadIfMissing() {
  if (!PreferenceData.isFriendsSync.getValue()) void UserCache.syncFriends()
}
