import type { RouteEntry } from '../widget/navigator'
import type { Page, PageState } from '../widget/page_state'
import { type RouteKind, routeKinds } from '../widget/route_kinds'
import { laterRoutes } from './later_routes'
import type { ArgsOf, ResultOf, RouteName } from './route_types'

type BuiltRouteName = Exclude<RouteName, keyof typeof laterRoutes>
interface BuiltRoute<N extends RouteName> {
  kind: RouteKind
  load: () => Promise<Page<PageState<ArgsOf<N>, ResultOf<N>>>>
}

const builtRoutes: { [N in BuiltRouteName]: BuiltRoute<N> } = {
  '/login': {
    kind: routeKinds.instant,
    load: () => import('./login/login_page').then(module => module.LoginPage),
  },
  '/home': {
    kind: routeKinds.instant,
    load: () => import('./home/home_page').then(module => module.HomePage),
  },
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
    load: () => import('../widget/tip_dialog').then(module => module.TipDialog),
  },
  '/loadingDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/loading_dialog').then(module => module.LoadingDialog),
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

const notReady = Object.entries(laterRoutes).map(([name, kind]) => [
  name,
  { kind, load: () => import('./not_ready_page').then(module => module.notReadyPage(name)) },
])

export const routes: Record<string, RouteEntry> = { ...Object.fromEntries(notReady), ...builtRoutes }
