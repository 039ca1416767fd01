import { type RouteTable, dialog, standard } from '../../navigation/route_table'

export const actorRoutes = {
  '/ai_actor_list': standard(() => import('./lists/ai_actor_list_page'), 'AIActorListPage'),
  '/user_ai_actor_list': standard(() => import('./lists/user_list_pages'), 'UserAIActorListPage'),
  '/user_ai_actor_session_list': standard(
    () => import('./lists/user_list_pages'),
    'UserAIActorSessionListPage',
  ),
  '/ai_actor_chat': standard(() => import('./chat/ai_actor_chat_page'), 'AIActorChatPage'),
  '/add_ai_actor': standard(() => import('./form/actor_form_pages'), 'AddAIActorPage'),
  '/edit_ai_actor': standard(() => import('./form/actor_form_pages'), 'EditAIActorPage'),
  '/ai_actor_brief': dialog(() => import('./actor_brief'), 'AIActorBriefPage'),
} satisfies Partial<RouteTable>
