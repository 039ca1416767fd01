import { DeviceInfo } from '../../utils/device_info'
import { appNavigator } from '../../navigation/navigator'
import { checkShowPermissionDialog } from '../permissions'

export const mayUsePhotos = () => checkShowPermissionDialog(DeviceInfo.androidStoragePermission('photos'))
export const mayUseVideos = () => checkShowPermissionDialog(DeviceInfo.androidStoragePermission('videos'))

/** Lets the user choose a cover; the album hands it over by itself. */
export async function toUserCoverSelector(): Promise<void> {
  if (await mayUsePhotos()) void appNavigator.push('/albumSelector', { title: '选择封面' })
}

/** Gives the path of the picture that the user takes, if he takes one. */
export const toTakePhotoPage = async (): Promise<string | undefined> =>
  (await mayUsePhotos())
    ? appNavigator.push('/takePicture', {
        selectedPaths: [],
        sendText: '发送',
        fromRouteName: '',
        maxSelectCount: 1,
        isFromAvatarSelector: true,
      })
    : undefined
