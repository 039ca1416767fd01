import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const mediaRoutes = {
  '/mediaPlayer': { kind: routeKinds.instantOverlay },
  '/mediaPlayerList': { kind: routeKinds.dimmedSheet },
  '/mediaDetail': { kind: routeKinds.standard },
  '/mediaLikes': { kind: routeKinds.standard },
  '/mediaShare': { kind: routeKinds.standard },
  '/editMediaPermission': { kind: routeKinds.sheet },
  '/mediaPermissionUser': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
