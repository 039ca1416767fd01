import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatSettingRoutes = {
  '/chatSetting': { kind: routeKinds.standard },
  '/complaintChat': { kind: routeKinds.standard },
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
  '/at_chat_group_user_selector': { kind: routeKinds.mentionSheet },
} satisfies Partial<RouteTable>
