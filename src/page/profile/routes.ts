import {
  type RouteTable,
  albumSheet,
  editorFade,
  instantOverlay,
  sheet,
  standard,
} from '../../navigation/route_table'

const fields = () => import('./editor/field_pages')

export const profileRoutes = {
  '/user_profile': standard(() => import('./user/user_profile_page'), 'UserProfilePage'),
  '/user_center': standard(() => import('./center/user_center_page'), 'UserCenterPage'),
  '/updateProfile': standard(() => import('./editor/update_profile_page'), 'UpdateProfilePage'),
  '/editName': editorFade(fields, 'EditNamePage'),
  '/editDescription': editorFade(fields, 'EditDescriptionPage'),
  '/editGender': editorFade(fields, 'EditGenderPage'),
  '/editBirthday': editorFade(fields, 'EditBirthdayPage'),
  '/editLocation': editorFade(fields, 'EditLocationPage'),
  '/editUID': editorFade(fields, 'EditUIDPage'),
  '/editUserCover': instantOverlay(() => import('./cover/edit_user_cover_page'), 'EditUserCoverPage'),
  '/albumSelector': albumSheet(() => import('./avatar_selector'), 'AlbumSelector'),
  '/personalQRCodePage': standard(() => import('./personal_qr_code_page'), 'PersonalQRCodePage'),
  '/editStatus': sheet(() => import('./status/edit_status_page'), 'EditStatusPage'),
  '/collectionList': standard(() => import('./collections/collection_list_page'), 'CollectionListPage'),
} satisfies Partial<RouteTable>
