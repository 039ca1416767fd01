import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const actorRoutes = {
  '/ai_actor_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./lists/ai_actor_list_page')).AIActorListPage,
  },
  '/user_ai_actor_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./lists/user_list_pages')).UserAIActorListPage,
  },
  '/user_ai_actor_session_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./lists/user_list_pages')).UserAIActorSessionListPage,
  },
  '/ai_actor_chat': {
    kind: routeKinds.standard,
    load: async () => (await import('./chat/ai_actor_chat_page')).AIActorChatPage,
  },
  '/add_ai_actor': {
    kind: routeKinds.standard,
    load: async () => (await import('./form/actor_form_pages')).AddAIActorPage,
  },
  '/edit_ai_actor': {
    kind: routeKinds.standard,
    load: async () => (await import('./form/actor_form_pages')).EditAIActorPage,
  },
  '/ai_actor_brief': {
    kind: routeKinds.dialog,
    load: async () => (await import('./actor_brief')).AIActorBriefPage,
  },
} satisfies Partial<RouteTable>
