import { phone, type AndroidInfo } from '../channel/phone'
import type { PermissionKind } from '../model/enum/app_state'
import { PreferenceData } from './preferences'

/** From this release on, each kind of media has a permission of its own. */
const firstSdkWithMediaKinds = 33

/** The phone, as the server gets to know it with each sign-in and each error report. */
export const DeviceInfo = {
  androidInfo: { sdkInt: 0, board: '', id: '', model: '' } as AndroidInfo,

  async init() {
    DeviceInfo.androidInfo = await phone().androidInfo()
  },

  get androidInfoMap() {
    const { board, model, sdkInt } = DeviceInfo.androidInfo
    return {
      platform: 'Android',
      uuid: PreferenceData.deviceUUID.getValue(),
      brand: board,
      name: model,
      systemVersion: String(sdkInt),
    }
  },

  /** What the user must allow before media of this kind can be read. */
  androidStoragePermission(kind?: 'photos' | 'videos' | 'audio'): PermissionKind {
    return DeviceInfo.androidInfo.sdkInt < firstSdkWithMediaKinds ? 'storage' : (kind ?? 'storage')
  },
}
