// No other screens play messages.
import '../manager/messages/voice_marks'
import { type RouteTable, dialog, instantDialog, sheet, standard } from '../navigation/route_table'
import { actorRoutes } from './actor/routes'
import { addRoutes } from './add/routes'
import { chatRoutes } from './chat/routes'
import { chatActionRoutes } from './chat/action/routes'
import { chatPlayerRoutes } from './chat/player/routes'
import { chatSearchRoutes } from './chat/search/routes'
import { chatSettingRoutes } from './chat/setting/routes'
import { editRoutes } from './edit/routes'
import { firstRoutes } from './first_routes'
import { friendRoutes } from './friend/routes'
import { mediaRoutes } from './media/routes'
import { profileRoutes } from './profile/routes'
import { settingRoutes } from './profile/setting/routes'
import { speakerRoutes } from './speaker/routes'
import { standInRoutes } from './standin/routes'

/** Every screen of the app. */
export const routes: RouteTable = {
  ...firstRoutes,
  ...chatRoutes,
  ...chatSettingRoutes,
  ...friendRoutes,
  ...chatPlayerRoutes,
  ...chatActionRoutes,
  ...chatSearchRoutes,
  ...mediaRoutes,
  ...addRoutes,
  ...editRoutes,
  ...actorRoutes,
  ...speakerRoutes,
  ...standInRoutes,
  ...profileRoutes,
  ...settingRoutes,
  '/support': standard(() => import('./support_page'), 'SupportPage'),
  '/webview': standard(() => import('./webview_page'), 'WebViewPage'),
  '/permissionDialog': dialog(() => import('./permission_dialog'), 'PermissionDialog'),
  '/editProfile': instantDialog(() => import('./edit_profile/edit_profile_dialog'), 'EditProfileDialog'),
  '/albumImageGridView': standard(() => import('./album_image_grid_page'), 'AlbumImageGridPage'),
  '/cropPhoto': sheet(() => import('./crop/crop_page'), 'CropPhotoPage'),
  '/cropUserCover': sheet(() => import('./crop/crop_page'), 'CropUserCoverPage'),
  '/invitationStatus': standard(() => import('./invitation/invitation_status_page'), 'InvitationStatusPage'),
  '/tipDialog': dialog(() => import('../widget/dialogs/tip_dialog'), 'TipDialog'),
  '/loadingDialog': dialog(() => import('../widget/dialogs/loading_dialog'), 'LoadingDialog'),
  '/robotWakeUpDialog': dialog(() => import('../widget/audio/waiting_dialogs'), 'RobotWakeUpDialog'),
  '/tryAudioDialog': dialog(() => import('../widget/audio/waiting_dialogs'), 'TryAudioDialog'),
  '/checkStartGenAISpeakerDialog': dialog(
    () => import('../widget/audio/ai_voice_dialogs'),
    'CheckStartGenAISpeakerDialog',
  ),
  '/aiStandInSettingTipDialog': dialog(
    () => import('../widget/audio/ai_voice_dialogs'),
    'AIStandInSettingTipDialog',
  ),
}
