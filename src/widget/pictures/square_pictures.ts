import { pickImage } from '../../channel/gallery'
import { phone } from '../../channel/phone'
import { changeLoginUser, saveLoginUser } from '../../manager/account/login_user'
import { upload, type Uploaded } from '../../manager/files/upload'
import { account } from '../../model/account'
import { OSSPutType } from '../../model/enum/enums'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import type { Reply } from '../../net/http_api/endpoint'
import { HttpErrorResponse, Network } from '../../net/network'
import { showErrorSnackBar } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'
import { showLoadingDialog } from '../dialogs/loading_dialog'
import { mayUsePhotos } from './photo_openers'

// An avatar or a cover is picked, cropped to a square, uploaded and then set.

/** Lets the user pick one of his pictures and crop it under the round window; nothing when he changes his mind. */
export async function pickRoundPicture(screen: AnyPageState): Promise<Uint8Array | undefined> {
  const file = (await mayUsePhotos()) ? await pickImage() : undefined
  const bytes =
    file && screen.mounted ? await appNavigator.push('/cropPhoto', { file, isFromPicker: true }) : undefined
  return screen.mounted ? bytes : undefined
}

/** Crops a picture of the album, which makes room for that. Only an album right above `screen` is answered. */
export async function cropFromAlbum(
  screen: AnyPageState,
  path: string,
  cropPage: '/cropPhoto' | '/cropUserCover',
): Promise<Uint8Array | undefined> {
  const [below, album] = appNavigator.open.slice(-2)
  if (below?.state !== screen || album?.name !== '/albumSelector') return undefined
  const file = await phone().files.read(path)
  const bytes = await appNavigator.pushReplacement(album.state, cropPage, { file })
  return screen.mounted ? bytes : undefined
}

/** What a picture is to become. */
export interface PictureUse<View> {
  type: OSSPutType
  /** As the failure texts call it. */
  name: '头像' | '封面'
  /** Gives nothing if the user has signed out before it could be set. */
  set: (uploaded: Uploaded) => Promise<Reply<View> | undefined>
}

function fail(text: string): undefined {
  showErrorSnackBar(text)
}

/** Uploads a picture and sets it, under a loading dialog. Gives the reply of a success; a failure has been shown. */
export async function setPicture<View>(
  screen: { isUploading: boolean },
  bytes: Uint8Array,
  { type, name, set }: PictureUse<View>,
): Promise<View | undefined> {
  if (!Network.isNetworkAvailable()) return fail(HttpErrorResponse.network.msg)
  const uploadFailure = `上传${name}失败`
  const isSameAccount = account.watch()
  const uploadAndSet = async () => {
    const uploaded = await upload.picture(type, new Uint8Array(bytes))
    if (!isSameAccount()) return undefined
    if (!uploaded) return fail(uploadFailure)
    const reply = await set(uploaded)
    if (!reply || !isSameAccount()) return undefined
    return reply.code === 0 ? (reply as View) : fail(`更新${name}失败`)
  }
  const underDialog = () => {
    const close = showLoadingDialog('正在上传')
    return uploadAndSet().finally(close)
  }
  return runBusy(screen, 'isUploading', underDialog, uploadFailure)
}

/** The whole way to a new avatar of the signed-in user. */
export async function changeUserAvatar(screen: AnyPageState & { isUploading: boolean }) {
  const bytes = await pickRoundPicture(screen)
  if (!bytes) return
  const reply = await setPicture(screen, bytes, {
    type: OSSPutType.UserAvatar,
    name: '头像',
    set: ({ key, requestId }) =>
      changeLoginUser({}, () => HttpApi.updateUserAvatar({ avatar: key, requestId })),
  })
  if (reply) saveLoginUser(reply.user)
}
