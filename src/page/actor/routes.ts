import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const actorRoutes = {
  '/ai_actor_list': { kind: routeKinds.standard },
  '/user_ai_actor_list': { kind: routeKinds.standard },
  '/user_ai_actor_session_list': { kind: routeKinds.standard },
  '/ai_actor_chat': { kind: routeKinds.standard },
  '/add_ai_actor': { kind: routeKinds.standard },
  '/edit_ai_actor': { kind: routeKinds.standard },
  '/ai_actor_brief': { kind: routeKinds.dialog },
} satisfies Partial<RouteTable>
