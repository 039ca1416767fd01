import { NotificationCache } from '../../cache/conversations/notification_cache'
import type { ArgsOf } from '../../navigation/route_types'
import { HttpApi } from '../../net/http_api'
import { EditorState } from '../../widget/editor/editor_state'

/** Somebody's wish to be the user's friend. It is left with true once that has been accepted. */
export class FriendRequestDialogState extends EditorState<ArgsOf<'/friendRequestDialog'>, true> {
  /** Accepts. The new friend reaches the list of friends by a push. */
  finish() {
    const { notificationId } = this.args
    return this.send(
      () => HttpApi.acceptFriendRequest({ notificationId }),
      async () => {
        await NotificationCache.setAcceptedNotification(notificationId)
        return true as const
      },
    )
  }
}
