import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const mediaRoutes = {
  '/mediaPlayer': {
    kind: routeKinds.instantOverlay,
    load: () => import('./player/media_player_page').then(module => module.MediaPlayerPage),
  },
  '/mediaPlayerList': {
    kind: routeKinds.dimmedSheet,
    load: () => import('./player/media_player_list_page').then(module => module.MediaPlayerListPage),
  },
  '/mediaDetail': {
    kind: routeKinds.standard,
    load: () => import('./media_detail_page').then(module => module.MediaDetailPage),
  },
  '/mediaLikes': {
    kind: routeKinds.standard,
    load: () => import('./media_likes_page').then(module => module.MediaLikesPage),
  },
  '/mediaShare': {
    kind: routeKinds.standard,
    load: () => import('./media_share_page').then(module => module.MediaSharePage),
  },
  '/editMediaPermission': {
    kind: routeKinds.sheet,
    load: () => import('./visibility/visibility_pages').then(module => module.EditMediaPermissionPage),
  },
  '/mediaPermissionUser': {
    kind: routeKinds.standard,
    load: () => import('./visibility/visibility_pages').then(module => module.MediaPermissionUserPage),
  },
} satisfies Partial<RouteTable>
