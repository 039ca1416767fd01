import { type RouteTable, instant } from '../navigation/route_table'

/** The screens that a start can lead to. The table of all others is heavy, and comes after them. */
export const firstRoutes = {
  '/login': instant(() => import('./login/login_page'), 'LoginPage'),
  '/home': instant(() => import('./home/home_page'), 'HomePage'),
} satisfies Partial<RouteTable>
