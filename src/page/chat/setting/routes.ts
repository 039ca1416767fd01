import {
  type RouteTable,
  instantOverlay,
  mentionSheet,
  sheet,
  standard,
} from '../../../navigation/route_table'

const fields = () => import('./group_field_pages')
const pickers = () => import('./group_picker_pages')

export const chatSettingRoutes = {
  '/chatSetting': standard(() => import('./chat_setting_page'), 'ChatSettingPage'),
  '/complaintChat': standard(() => import('./complaint_chat_page'), 'ComplaintChatPage'),
  '/notificationList': standard(() => import('./notification_list_page'), 'NotificationListPage'),
  '/addChatGroup': sheet(pickers, 'AddChatGroupPage'),
  '/chatGroupMembers': standard(() => import('./chat_group_members_page'), 'ChatGroupMembersPage'),
  '/chatGroupManage': standard(() => import('./chat_group_manage_page'), 'ChatGroupManagePage'),
  '/setChatGroupName': standard(fields, 'SetChatGroupNamePage'),
  '/setChatGroupRemark': standard(fields, 'SetChatGroupRemarkPage'),
  '/setChatGroupAnnouncement': standard(fields, 'SetChatGroupAnnouncementPage'),
  '/setChatGroupNickname': standard(fields, 'SetChatGroupNicknamePage'),
  '/setChatGroupLeader': standard(pickers, 'SetChatGroupLeaderPage'),
  '/addChatGroupMembers': sheet(pickers, 'AddChatGroupMembersPage'),
  '/removeChatGroupMembers': standard(pickers, 'RemoveChatGroupMembersPage'),
  '/addChatGroupManagers': sheet(pickers, 'AddChatGroupManagersPage'),
  '/removeChatGroupManagers': standard(pickers, 'RemoveChatGroupManagersPage'),
  '/chatGroupDetailDialog': instantOverlay(
    () => import('./chat_group_detail_dialog'),
    'ChatGroupDetailDialog',
  ),
  '/at_chat_group_user_selector': mentionSheet(
    () => import('./at_chat_group_user_selector'),
    'AtChatGroupUserSelector',
  ),
} satisfies Partial<RouteTable>
