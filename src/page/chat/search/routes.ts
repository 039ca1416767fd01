import { type RouteTable, standard } from '../../../navigation/route_table'

export const chatSearchRoutes = {
  '/chatHistory': standard(() => import('./chat_history_page'), 'ChatHistoryPage'),
  '/searchChat': standard(() => import('./search_chat_page'), 'SearchChatPage'),
  '/selectChatGroupMembers': standard(() => import('./browse_pages'), 'SelectChatGroupMembersPage'),
  '/searchChatByUser': standard(() => import('./browse_pages'), 'SearchChatByUserPage'),
  '/searchAudioChat': standard(() => import('./browse_pages'), 'SearchAudioChatPage'),
  '/searchImageChat': standard(() => import('./browse_pages'), 'SearchImageChatPage'),
  '/searchVideoChat': standard(() => import('./browse_pages'), 'SearchVideoChatPage'),
} satisfies Partial<RouteTable>
