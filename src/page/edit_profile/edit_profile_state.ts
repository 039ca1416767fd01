import { pickImage } from '../../channel/gallery'
import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { StickerSelectEvent, UpdateUserInfoEvent, UpdateUserProfileEvent } from '../../eventbus/events'
import { signOut } from '../../manager/sign_in'
import { upload } from '../../manager/upload'
import { account } from '../../model/account'
import { PageType } from '../../model/enum/app_state'
import { OSSPutType } from '../../model/enum/enums'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { HttpErrorResponse, Network } from '../../net/network'
import { DeviceInfo } from '../../utils/device_info'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { runBusy } from '../../utils/run_busy'
import { confirmDialog } from '../../widget/dialogs/confirm_dialog'
import { showLoadingDialog } from '../../widget/dialogs/loading_dialog'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { checkShowPermissionDialog } from '../../widget/permissions'

const uploadFailure = '上传头像失败'

export class EditProfileState extends PageState {
  name = ''
  @state accessor isSaving = false
  isUploading = false

  override initState() {
    this.listen(StickerSelectEvent, ({ selectPath }) => void this.cropAlbumPicture(selectPath))
  }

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
    if (!(await checkShowPermissionDialog(DeviceInfo.androidStoragePermission('photos')))) return
    const file = await pickImage()
    if (file) await this.#useCropped(appNavigator.push('/cropPhoto', { file }))
  }

  /** The album above this dialog makes room for the crop page. */
  async cropAlbumPicture(path: string) {
    if (this.isInFront) return
    const album = appNavigator.top!.state
    const file = await phone().files.read(path)
    await this.#useCropped(appNavigator.pushReplacement(album, '/cropPhoto', { file }))
  }

  async updateUserAvatar(bytes: Uint8Array) {
    if (!Network.isNetworkAvailable()) return showErrorSnackBar(HttpErrorResponse.network.msg)
    await runBusy(
      this,
      'isUploading',
      async () => {
        const close = showLoadingDialog('正在上传')
        try {
          await this.#uploadAvatar(new Uint8Array(bytes))
        } finally {
          close()
        }
      },
      uploadFailure,
    )
  }

  async continue() {
    if (!this.avatar) return showToast('请上传头像')
    if (!this.name) return showToast('请填写昵称')
    await runBusy(this, 'isSaving', async () => {
      const reply = await HttpApi.updateUserName({ name: this.name })
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      this.#updateCache(reply.user)
      void appNavigator.pushAlone('/home', { pageType: PageType.Chat })
    })
  }

  async signOut() {
    if (!(await confirmDialog('确定退出当前账号？'))) return
    await signOut()
    void appNavigator.pushAlone('/login')
  }

  async #useCropped(cropping: Promise<Uint8Array | undefined>) {
    const bytes = await cropping
    if (bytes && this.mounted) await this.updateUserAvatar(bytes)
  }

  async #uploadAvatar(bytes: Uint8Array<ArrayBuffer>) {
    const uploaded = await upload.picture(OSSPutType.UserAvatar, bytes)
    if (!uploaded) return showErrorSnackBar(uploadFailure)
    const { key, requestId } = uploaded
    const reply = await HttpApi.updateUserAvatar({ avatar: key, requestId })
    if (reply.code !== 0) return showErrorSnackBar('更新头像失败')
    this.#updateCache(reply.user)
  }

  #updateCache(user: User) {
    PreferenceData.saveUserInfo(user)
    PreferenceData.loadLoginUser()
    eventBus.fire(new UpdateUserProfileEvent())
    eventBus.fire(new UpdateUserInfoEvent(user))
    this.redraw()
  }
}
