import { perhapsDone } from '../../../answers/look_up'
import { account } from '../../../model/account'
import type { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { isUnsure } from '../../../net/response/failure_code'
import { showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { TextEditorState } from '../../../widget/editor/editor_state'
import { askForCamera } from '../scan/ask_for_camera'

/** A screen that shows whom the server recommends, asked once when it opens. */
abstract class RecommendationsState extends PageState {
  @state accessor users: SimpleUser[] = []
  @state accessor isLoading = false

  override initState() {
    const load = () =>
      this.learn(
        HttpApi.getRecommendUsers,
        {},
        ({ users }) => (this.users = users),
        () => showToast('获取推荐用户失败'),
      )
    void runBusy(this, 'isLoading', load)
  }
}

export class AddFriendPageState extends RecommendationsState {
  async toQRCodeScanPage() {
    const isGranted = await askForCamera()
    if (!this.isInFront) return
    if (isGranted) void appNavigator.push('/QRCodeScan')
    else void appNavigator.push('/permissionDialog', { permission: 'camera' })
  }
}

export class RecommendUsersPageState extends RecommendationsState {
  @state accessor isAdding = false

  async addFriendFromRecommendUsers() {
    await runBusy(this, 'isAdding', async () => {
      const isSameAccount = account.watch()
      const reply = await HttpApi.addFriendFromRecommendUsers()
      if (!isSameAccount()) return
      if (reply.code === 0) showToast(reply.result)
      else showToast(isUnsure(reply) ? '网络不稳定，好友可能已添加' : '一键添加好友失败')
    })
  }
}

/** The message to somebody who wants to be asked. */
export class AddFriendRequestPageState extends TextEditorState<ArgsOf<'/addFriendRequest'>> {
  protected get initialText() {
    return account.loginUser ? `我是${account.loginUser.displayName}` : ''
  }

  finish() {
    const request = () => HttpApi.addFriendRequest({ friendId: this.args.user.id, description: this.text })
    return this.send(
      () => perhapsDone(request(), '网络不稳定，好友申请可能已送达'),
      () => showToast('已发送好友申请'),
    )
  }
}
