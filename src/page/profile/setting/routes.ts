import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const settingRoutes = {
  '/setting': { kind: routeKinds.standard },
  '/message_setting': { kind: routeKinds.standard },
  '/media_setting': { kind: routeKinds.standard },
  '/playerSetting': { kind: routeKinds.standard },
  '/account_security': { kind: routeKinds.standard },
  '/login_records': { kind: routeKinds.standard },
  '/change_phone_number_verify': { kind: routeKinds.standard },
  '/change_phone_number': { kind: routeKinds.standard },
  '/logout': { kind: routeKinds.standard },
  '/logout_confirm': { kind: routeKinds.standard },
  '/blacklist': { kind: routeKinds.standard },
  '/cleanCache': { kind: routeKinds.standard },
  '/cleanChatCache': { kind: routeKinds.standard },
  '/complaintUser': { kind: routeKinds.standard },
  '/feedback': { kind: routeKinds.standard },
  '/question': { kind: routeKinds.standard },
  '/about': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
