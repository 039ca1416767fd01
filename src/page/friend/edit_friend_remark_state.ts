import { UserRemarkCache } from '../../cache/user_remark_cache'
import { eventBus } from '../../eventbus/event_bus'
import { FriendModifyEvent } from '../../eventbus/events'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { TextEditorState } from '../../widget/editor/editor_state'

export class EditFriendRemarkPageState extends TextEditorState<{ user: User }> {
  protected get initialText() {
    return this.args.user.remark
  }

  /** An empty text takes the remark away. */
  finish() {
    const [friendId, remark] = [this.args.user.id, this.text]
    return this.send(
      () => HttpApi.remarkFriend({ friendId, remark }),
      async () => {
        await (remark
          ? UserRemarkCache.updateRemark(friendId, remark)
          : UserRemarkCache.deleteRemark(friendId))
        // The friend may belong under another letter now.
        eventBus.fire(new FriendModifyEvent([]))
      },
    )
  }
}
