import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatPlayerRoutes = {
  '/chatPlayer': {
    kind: routeKinds.instantOverlay,
    load: () => import('./chat_player_page').then(module => module.ChatPlayerPage),
  },
  '/chatPlayerList': {
    kind: routeKinds.dimmedSheet,
    load: () => import('./list/chat_player_list_page').then(module => module.ChatPlayerListPage),
  },
  '/topicPlayer': {
    kind: routeKinds.instantOverlay,
    load: () => import('./topic/topic_player_page').then(module => module.TopicPlayerPage),
  },
  '/topicList': {
    kind: routeKinds.standard,
    load: () => import('./topic/topic_list_page').then(module => module.TopicListPage),
  },
  '/editTopicPermission': {
    kind: routeKinds.standard,
    load: () => import('./topic/edit_topic_permission_page').then(module => module.EditTopicPermissionPage),
  },
} satisfies Partial<RouteTable>
