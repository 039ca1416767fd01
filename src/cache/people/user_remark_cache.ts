import {
  FriendModifyEvent,
  FriendRemarkSynchronizedEvent,
  FriendRemarkUpdateEvent,
} from '../../eventbus/events'
import { account } from '../../model/account'
import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { RemarkCache } from './remark_cache'

class UserRemarks extends RemarkCache {
  constructor() {
    super({
      table: 'user_remark',
      idColumn: 'user_id',
      remarks: account.userRemarks,
      flag: PreferenceData.isFriendRemarksSync,
      request: () => HttpApi.getFriendRemarks(),
      synchronizedEvent: FriendRemarkSynchronizedEvent,
      // The friend may belong under another letter now.
      updateEvents: id => [new FriendRemarkUpdateEvent(id), new FriendModifyEvent([])],
      errorText: '同步好友出错！',
    })
  }

  syncFriendRemarks = () => this.sync.run()
}

export const UserRemarkCache = new UserRemarks()
