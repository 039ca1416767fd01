import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const addRoutes = {
  '/mediaPermission': {
    kind: routeKinds.sheet,
    load: () => import('./media_permission_page').then(module => module.MediaPermissionPage),
  },
  '/addMedia': {
    kind: routeKinds.sheet,
    load: () => import('./add_media_page').then(module => module.AddMediaPage),
  },
  '/camera': {
    kind: routeKinds.sheet,
    load: () => import('./camera_page').then(module => module.CameraPage),
  },
  '/at_friends_selector': {
    kind: routeKinds.mentionSheet,
    load: () => import('./at_friends_selector').then(module => module.AtFriendsSelector),
  },
} satisfies Partial<RouteTable>
