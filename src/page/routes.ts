import { routeKinds } from '../navigation/route_kinds'
import type { RouteTable } from '../navigation/route_table'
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
  '/support': {
    kind: routeKinds.standard,
    load: () => import('./support_page').then(module => module.SupportPage),
  },
  '/webview': {
    kind: routeKinds.standard,
    load: () => import('./webview_page').then(module => module.WebViewPage),
  },
  '/permissionDialog': {
    kind: routeKinds.dialog,
    load: () => import('./permission_dialog').then(module => module.PermissionDialog),
  },
  '/editProfile': {
    kind: routeKinds.instantDialog,
    load: () => import('./edit_profile/edit_profile_dialog').then(module => module.EditProfileDialog),
  },
  '/albumImageGridView': {
    kind: routeKinds.standard,
    load: () => import('./album_image_grid_page').then(module => module.AlbumImageGridPage),
  },
  '/cropPhoto': {
    kind: routeKinds.sheet,
    load: () => import('./crop/crop_page').then(module => module.CropPhotoPage),
  },
  '/cropUserCover': {
    kind: routeKinds.sheet,
    load: () => import('./crop/crop_page').then(module => module.CropUserCoverPage),
  },
  '/invitationStatus': {
    kind: routeKinds.standard,
    load: () => import('./invitation/invitation_status_page').then(module => module.InvitationStatusPage),
  },
  '/tipDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/dialogs/tip_dialog').then(module => module.TipDialog),
  },
  '/loadingDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/dialogs/loading_dialog').then(module => module.LoadingDialog),
  },
  '/robotWakeUpDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/audio/waiting_dialogs').then(module => module.RobotWakeUpDialog),
  },
  '/tryAudioDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/audio/waiting_dialogs').then(module => module.TryAudioDialog),
  },
  '/checkStartGenAISpeakerDialog': {
    kind: routeKinds.dialog,
    load: () =>
      import('../widget/audio/ai_voice_dialogs').then(module => module.CheckStartGenAISpeakerDialog),
  },
  '/aiStandInSettingTipDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/audio/ai_voice_dialogs').then(module => module.AIStandInSettingTipDialog),
  },
}
