import { type RouteTable, instantOverlay, sheet, standard } from '../../navigation/route_table'

export const friendRoutes = {
  '/friendList': standard(() => import('./friend_list_page'), 'FriendListPage'),
  '/friendRequestDialog': instantOverlay(() => import('./friend_request_dialog'), 'FriendRequestDialog'),
  '/addFriend': standard(() => import('./add/add_friend_page'), 'AddFriendPage'),
  '/addFriendRequest': standard(() => import('./add/add_friend_request_page'), 'AddFriendRequestPage'),
  '/editFriendRemark': standard(() => import('./edit_friend_remark_page'), 'EditFriendRemarkPage'),
  '/recommendUsers': standard(() => import('./add/recommend_users_page'), 'RecommendUsersPage'),
  '/friendChatSelector': sheet(() => import('./selectors'), 'FriendChatSelector'),
  '/friendsSelector': sheet(() => import('./selectors'), 'FriendsSelector'),
  '/groupsSelector': sheet(() => import('./groups/groups_selector'), 'GroupsSelector'),
  '/groupList': standard(() => import('./groups/group_list_page'), 'GroupListPage'),
  '/addGroup': sheet(() => import('./groups/group_editors'), 'AddGroupPage'),
  '/editGroup': standard(() => import('./groups/group_editors'), 'EditGroupPage'),
  '/search': sheet(() => import('./search/search_page'), 'SearchPage'),
  '/searchUser': sheet(() => import('./search/search_user_page'), 'SearchUserPage'),
  '/searchByType': standard(() => import('./search/search_page'), 'SearchByTypePage'),
  '/keyChats': standard(() => import('./search/key_chats_page'), 'KeyChatsPage'),
  '/QRCodeScan': sheet(() => import('./scan/qr_code_scan_page'), 'QRCodeScanPage'),
} satisfies Partial<RouteTable>
