import { saveLoginUser } from '../../manager/account/login_user'
import { changeUserAvatar } from '../../widget/pictures/square_pictures'
import { account } from '../../model/account'
import { PageType } from '../../model/enum/app_state'
import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'
import { askToSignOut } from '../../widget/leave_account'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'

export class EditProfileState extends PageState {
  @state accessor name = ''
  @state accessor isSaving = false
  isUploading = false

  /** Only a finished profile or a sign-out leads on. */
  override onBack() {
    return false
  }

  /** The user's picture, as long as it isn't just a colour. */
  get avatar(): string {
    const avatar = account.loginUser?.avatarMedium ?? ''
    return avatar.includes('0xFF') ? '' : avatar
  }

  async selectPhoto() {
    await changeUserAvatar(this)
    this.redraw()
  }

  async continue() {
    if (!this.avatar) return showToast('请上传头像')
    if (!this.name) return showToast('请填写昵称')
    await runBusy(this, 'isSaving', async () => {
      const reply = await HttpApi.updateUserName({ name: this.name })
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      saveLoginUser(reply.user)
      void appNavigator.pushAlone('/home', { pageType: PageType.Chat })
    })
  }

  readonly signOut = askToSignOut
}
