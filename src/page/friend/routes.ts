import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const friendRoutes = {
  '/friendList': {
    kind: routeKinds.standard,
    load: async () => (await import('./friend_list_page')).FriendListPage,
  },
  '/friendRequestDialog': {
    kind: routeKinds.instantOverlay,
    load: async () => (await import('./friend_request_dialog')).FriendRequestDialog,
  },
  '/addFriend': {
    kind: routeKinds.standard,
    load: async () => (await import('./add/add_friend_page')).AddFriendPage,
  },
  '/addFriendRequest': {
    kind: routeKinds.standard,
    load: async () => (await import('./add/add_friend_request_page')).AddFriendRequestPage,
  },
  '/editFriendRemark': {
    kind: routeKinds.standard,
    load: async () => (await import('./edit_friend_remark_page')).EditFriendRemarkPage,
  },
  '/recommendUsers': {
    kind: routeKinds.standard,
    load: async () => (await import('./add/recommend_users_page')).RecommendUsersPage,
  },
  '/friendChatSelector': {
    kind: routeKinds.sheet,
    load: async () => (await import('./selectors')).FriendChatSelector,
  },
  '/friendsSelector': {
    kind: routeKinds.sheet,
    load: async () => (await import('./selectors')).FriendsSelector,
  },
  '/groupsSelector': {
    kind: routeKinds.sheet,
    load: async () => (await import('./groups/groups_selector')).GroupsSelector,
  },
  '/groupList': {
    kind: routeKinds.standard,
    load: async () => (await import('./groups/group_list_page')).GroupListPage,
  },
  '/addGroup': {
    kind: routeKinds.sheet,
    load: async () => (await import('./groups/group_editors')).AddGroupPage,
  },
  '/editGroup': {
    kind: routeKinds.standard,
    load: async () => (await import('./groups/group_editors')).EditGroupPage,
  },
  '/search': { kind: routeKinds.sheet, load: async () => (await import('./search/search_page')).SearchPage },
  '/searchUser': {
    kind: routeKinds.sheet,
    load: async () => (await import('./search/search_user_page')).SearchUserPage,
  },
  '/searchByType': {
    kind: routeKinds.standard,
    load: async () => (await import('./search/search_page')).SearchByTypePage,
  },
  '/keyChats': {
    kind: routeKinds.standard,
    load: async () => (await import('./search/key_chats_page')).KeyChatsPage,
  },
  '/QRCodeScan': {
    kind: routeKinds.sheet,
    load: async () => (await import('./scan/qr_code_scan_page')).QRCodeScanPage,
  },
} satisfies Partial<RouteTable>
