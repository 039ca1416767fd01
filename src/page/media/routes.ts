import { type RouteTable, dimmedSheet, instantOverlay, sheet, standard } from '../../navigation/route_table'

export const mediaRoutes = {
  '/mediaPlayer': instantOverlay(() => import('./player/media_player_page'), 'MediaPlayerPage'),
  '/mediaPlayerList': dimmedSheet(() => import('./player/media_player_list_page'), 'MediaPlayerListPage'),
  '/mediaDetail': standard(() => import('./media_detail_page'), 'MediaDetailPage'),
  '/mediaLikes': standard(() => import('./media_likes_page'), 'MediaLikesPage'),
  '/mediaShare': standard(() => import('./media_share_page'), 'MediaSharePage'),
  '/editMediaPermission': sheet(() => import('./visibility/visibility_pages'), 'EditMediaPermissionPage'),
  '/mediaPermissionUser': standard(() => import('./visibility/visibility_pages'), 'MediaPermissionUserPage'),
} satisfies Partial<RouteTable>
