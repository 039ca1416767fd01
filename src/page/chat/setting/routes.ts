import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatSettingRoutes = {
  '/chatSetting': { kind: routeKinds.standard },
  '/complaintChat': {
    kind: routeKinds.standard,
    load: () => import('./complaint_chat_page').then(module => module.ComplaintChatPage),
  },
  '/notificationList': { kind: routeKinds.standard },
  '/addChatGroup': { kind: routeKinds.sheet },
  '/chatGroupMembers': { kind: routeKinds.standard },
  '/chatGroupManage': { kind: routeKinds.standard },
  '/setChatGroupName': { kind: routeKinds.standard },
  '/setChatGroupRemark': { kind: routeKinds.standard },
  '/setChatGroupAnnouncement': { kind: routeKinds.standard },
  '/setChatGroupNickname': { kind: routeKinds.standard },
  '/setChatGroupLeader': { kind: routeKinds.standard },
  '/addChatGroupMembers': { kind: routeKinds.sheet },
  '/removeChatGroupMembers': { kind: routeKinds.standard },
  '/addChatGroupManagers': { kind: routeKinds.sheet },
  '/removeChatGroupManagers': { kind: routeKinds.standard },
  '/chatGroupDetailDialog': { kind: routeKinds.instantOverlay },
  '/at_chat_group_user_selector': {
    kind: routeKinds.mentionSheet,
    load: () => import('./at_chat_group_user_selector').then(module => module.AtChatGroupUserSelector),
  },
} satisfies Partial<RouteTable>
