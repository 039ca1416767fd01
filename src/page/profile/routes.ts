import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

const fieldEditor = (name: keyof typeof import('./editor/field_pages')) => ({
  kind: routeKinds.editorFade,
  load: () => import('./editor/field_pages').then(module => module[name]),
})

export const profileRoutes = {
  '/user_profile': {
    kind: routeKinds.standard,
    load: () => import('./user/user_profile_page').then(module => module.UserProfilePage),
  },
  '/user_center': {
    kind: routeKinds.standard,
    load: () => import('./center/user_center_page').then(module => module.UserCenterPage),
  },
  '/updateProfile': {
    kind: routeKinds.standard,
    load: () => import('./editor/update_profile_page').then(module => module.UpdateProfilePage),
  },
  '/editName': fieldEditor('EditNamePage'),
  '/editDescription': fieldEditor('EditDescriptionPage'),
  '/editGender': fieldEditor('EditGenderPage'),
  '/editBirthday': fieldEditor('EditBirthdayPage'),
  '/editLocation': fieldEditor('EditLocationPage'),
  '/editUID': fieldEditor('EditUIDPage'),
  '/editUserCover': {
    kind: routeKinds.instantOverlay,
    load: () => import('./cover/edit_user_cover_page').then(module => module.EditUserCoverPage),
  },
  '/albumSelector': {
    kind: routeKinds.albumSheet,
    load: () => import('./avatar_selector').then(module => module.AlbumSelector),
  },
  '/personalQRCodePage': {
    kind: routeKinds.standard,
    load: () => import('./personal_qr_code_page').then(module => module.PersonalQRCodePage),
  },
  '/editStatus': {
    kind: routeKinds.sheet,
    load: () => import('./status/edit_status_page').then(module => module.EditStatusPage),
  },
  '/collectionList': {
    kind: routeKinds.standard,
    load: () => import('./collections/collection_list_page').then(module => module.CollectionListPage),
  },
} satisfies Partial<RouteTable>
