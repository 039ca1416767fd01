import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const profileRoutes = {
  '/user_profile': { kind: routeKinds.standard },
  '/user_center': { kind: routeKinds.standard },
  '/updateProfile': { kind: routeKinds.standard },
  '/editName': { kind: routeKinds.editorFade },
  '/editDescription': { kind: routeKinds.editorFade },
  '/editGender': { kind: routeKinds.editorFade },
  '/editBirthday': { kind: routeKinds.editorFade },
  '/editLocation': { kind: routeKinds.editorFade },
  '/editUID': { kind: routeKinds.editorFade },
  '/editUserCover': { kind: routeKinds.instantOverlay },
  '/albumSelector': { kind: routeKinds.albumSheet },
  '/personalQRCodePage': { kind: routeKinds.standard },
  '/editStatus': { kind: routeKinds.sheet },
  '/collectionList': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
