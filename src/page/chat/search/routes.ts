import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatSearchRoutes = {
  '/chatHistory': {
    kind: routeKinds.standard,
    load: async () => (await import('./chat_history_page')).ChatHistoryPage,
  },
  '/searchChat': {
    kind: routeKinds.standard,
    load: async () => (await import('./search_chat_page')).SearchChatPage,
  },
  '/selectChatGroupMembers': {
    kind: routeKinds.standard,
    load: async () => (await import('./browse_pages')).SelectChatGroupMembersPage,
  },
  '/searchChatByUser': {
    kind: routeKinds.standard,
    load: async () => (await import('./browse_pages')).SearchChatByUserPage,
  },
  '/searchAudioChat': {
    kind: routeKinds.standard,
    load: async () => (await import('./browse_pages')).SearchAudioChatPage,
  },
  '/searchImageChat': {
    kind: routeKinds.standard,
    load: async () => (await import('./browse_pages')).SearchImageChatPage,
  },
  '/searchVideoChat': {
    kind: routeKinds.standard,
    load: async () => (await import('./browse_pages')).SearchVideoChatPage,
  },
} satisfies Partial<RouteTable>
