import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const friendRoutes = {
  '/friendList': {
    kind: routeKinds.standard,
    load: async () => (await import('./friend_list_page')).FriendListPage,
  },
  '/addFriend': { kind: routeKinds.standard },
  '/addFriendRequest': { kind: routeKinds.standard },
  '/friendRequestDialog': {
    kind: routeKinds.instantOverlay,
    load: async () => (await import('./friend_request_dialog')).FriendRequestDialog,
  },
  '/editFriendRemark': {
    kind: routeKinds.standard,
    load: async () => (await import('./edit_friend_remark_page')).EditFriendRemarkPage,
  },
  '/recommendUsers': { kind: routeKinds.standard },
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
  '/search': { kind: routeKinds.sheet },
  '/searchUser': { kind: routeKinds.sheet },
  '/searchByType': { kind: routeKinds.standard },
  '/keyChats': { kind: routeKinds.standard },
  '/QRCodeScan': { kind: routeKinds.sheet },
} satisfies Partial<RouteTable>
