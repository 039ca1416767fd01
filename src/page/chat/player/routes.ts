import { type RouteTable, dimmedSheet, instantOverlay, standard } from '../../../navigation/route_table'

export const chatPlayerRoutes = {
  '/chatPlayer': instantOverlay(() => import('./chat_player_page'), 'ChatPlayerPage'),
  '/chatPlayerList': dimmedSheet(() => import('./list/chat_player_list_page'), 'ChatPlayerListPage'),
  '/topicPlayer': instantOverlay(() => import('./topic/topic_player_page'), 'TopicPlayerPage'),
  '/topicList': standard(() => import('./topic/topic_list_page'), 'TopicListPage'),
  '/editTopicPermission': standard(
    () => import('./topic/edit_topic_permission_page'),
    'EditTopicPermissionPage',
  ),
} satisfies Partial<RouteTable>
