import { type RouteTable, mentionSheet, sheet } from '../../navigation/route_table'

export const addRoutes = {
  '/mediaPermission': sheet(() => import('./media_permission_page'), 'MediaPermissionPage'),
  '/addMedia': sheet(() => import('./add_media_page'), 'AddMediaPage'),
  '/camera': sheet(() => import('./camera_page'), 'CameraPage'),
  '/at_friends_selector': mentionSheet(() => import('./at_friends_selector'), 'AtFriendsSelector'),
} satisfies Partial<RouteTable>
