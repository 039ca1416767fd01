import { type RouteTable, standard } from '../../navigation/route_table'

export const chatRoutes = {
  '/chat': standard(() => import('./chat_page'), 'ChatPage'),
} satisfies Partial<RouteTable>
