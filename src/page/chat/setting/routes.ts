import { type RouteKind, routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

const fieldEditor = (name: keyof typeof import('./group_field_pages')) => ({
  kind: routeKinds.standard,
  load: () => import('./group_field_pages').then(module => module[name]),
})

type Pickers = typeof import('./group_picker_pages')
const picker = <Name extends keyof Pickers>(name: Name, kind: RouteKind) => ({
  kind,
  load: (): Promise<Pickers[Name]> => import('./group_picker_pages').then(module => module[name]),
})

export const chatSettingRoutes = {
  '/chatSetting': {
    kind: routeKinds.standard,
    load: () => import('./chat_setting_page').then(module => module.ChatSettingPage),
  },
  '/complaintChat': {
    kind: routeKinds.standard,
    load: () => import('./complaint_chat_page').then(module => module.ComplaintChatPage),
  },
  '/notificationList': {
    kind: routeKinds.standard,
    load: () => import('./notification_list_page').then(module => module.NotificationListPage),
  },
  '/addChatGroup': picker('AddChatGroupPage', routeKinds.sheet),
  '/chatGroupMembers': {
    kind: routeKinds.standard,
    load: () => import('./chat_group_members_page').then(module => module.ChatGroupMembersPage),
  },
  '/chatGroupManage': {
    kind: routeKinds.standard,
    load: () => import('./chat_group_manage_page').then(module => module.ChatGroupManagePage),
  },
  '/setChatGroupName': fieldEditor('SetChatGroupNamePage'),
  '/setChatGroupRemark': fieldEditor('SetChatGroupRemarkPage'),
  '/setChatGroupAnnouncement': fieldEditor('SetChatGroupAnnouncementPage'),
  '/setChatGroupNickname': fieldEditor('SetChatGroupNicknamePage'),
  '/setChatGroupLeader': picker('SetChatGroupLeaderPage', routeKinds.standard),
  '/addChatGroupMembers': picker('AddChatGroupMembersPage', routeKinds.sheet),
  '/removeChatGroupMembers': picker('RemoveChatGroupMembersPage', routeKinds.standard),
  '/addChatGroupManagers': picker('AddChatGroupManagersPage', routeKinds.sheet),
  '/removeChatGroupManagers': picker('RemoveChatGroupManagersPage', routeKinds.standard),
  '/chatGroupDetailDialog': {
    kind: routeKinds.instantOverlay,
    load: () => import('./chat_group_detail_dialog').then(module => module.ChatGroupDetailDialog),
  },
  '/at_chat_group_user_selector': {
    kind: routeKinds.mentionSheet,
    load: () => import('./at_chat_group_user_selector').then(module => module.AtChatGroupUserSelector),
  },
} satisfies Partial<RouteTable>
