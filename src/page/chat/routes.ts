import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const chatRoutes = {
  '/chat': { kind: routeKinds.standard, load: () => import('./chat_page').then(module => module.ChatPage) },
} satisfies Partial<RouteTable>
