import { UserRemarkCache } from '../../cache/people/user_remark_cache'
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
      () => UserRemarkCache.saveRemark(friendId, remark, () => HttpApi.remarkFriend({ friendId, remark })),
      () => {},
    )
  }
}
