import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const addRoutes = {
  '/mediaPermission': { kind: routeKinds.sheet },
  '/addMedia': { kind: routeKinds.sheet },
  '/camera': { kind: routeKinds.sheet },
  '/at_friends_selector': {
    kind: routeKinds.mentionSheet,
    load: () => import('./at_friends_selector').then(module => module.AtFriendsSelector),
  },
} satisfies Partial<RouteTable>
