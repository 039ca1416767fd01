import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const editRoutes = {
  '/editVideo': { kind: routeKinds.standard },
  '/mediaVideoSelector': { kind: routeKinds.sheet },
  '/mediaVideoPreview': { kind: routeKinds.viewer },
} satisfies Partial<RouteTable>
