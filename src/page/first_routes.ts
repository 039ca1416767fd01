import { routeKinds } from '../navigation/route_kinds'
import type { RouteTable } from '../navigation/route_table'

/** The screens that a start can lead to. The table of all others is heavy, and comes after them. */
export const firstRoutes = {
  '/login': {
    kind: routeKinds.instant,
    load: () => import('./login/login_page').then(module => module.LoginPage),
  },
  '/home': {
    kind: routeKinds.instant,
    load: () => import('./home/home_page').then(module => module.HomePage),
  },
} satisfies Partial<RouteTable>
