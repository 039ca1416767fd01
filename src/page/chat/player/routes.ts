import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatPlayerRoutes = {
  '/chatPlayer': {
    kind: routeKinds.instantOverlay,
    load: () => import('./chat_player_page').then(module => module.ChatPlayerPage),
  },
  '/chatPlayerList': { kind: routeKinds.dimmedSheet },
  '/topicPlayer': { kind: routeKinds.instantOverlay },
  '/topicList': { kind: routeKinds.standard },
  '/editTopicPermission': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
