import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const friendRoutes = {
  '/friendList': { kind: routeKinds.standard },
  '/addFriend': { kind: routeKinds.standard },
  '/addFriendRequest': { kind: routeKinds.standard },
  '/editFriendRemark': { kind: routeKinds.standard },
  '/recommendUsers': { kind: routeKinds.standard },
  '/friendChatSelector': { kind: routeKinds.sheet },
  '/friendsSelector': { kind: routeKinds.sheet },
  '/groupsSelector': { kind: routeKinds.sheet },
  '/groupList': { kind: routeKinds.standard },
  '/addGroup': { kind: routeKinds.sheet },
  '/editGroup': { kind: routeKinds.standard },
  '/search': { kind: routeKinds.sheet },
  '/searchUser': { kind: routeKinds.sheet },
  '/searchByType': { kind: routeKinds.standard },
  '/keyChats': { kind: routeKinds.standard },
  '/QRCodeScan': { kind: routeKinds.sheet },
} satisfies Partial<RouteTable>
