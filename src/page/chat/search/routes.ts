import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatSearchRoutes = {
  '/chatHistory': { kind: routeKinds.standard },
  '/searchChat': { kind: routeKinds.standard },
  '/selectChatGroupMembers': { kind: routeKinds.standard },
  '/searchChatByUser': { kind: routeKinds.standard },
  '/searchAudioChat': { kind: routeKinds.standard },
  '/searchImageChat': { kind: routeKinds.standard },
  '/searchVideoChat': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
