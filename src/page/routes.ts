import type { RouteEntry } from '../widget/navigator'
import type { Page, PageState } from '../widget/page_state'
import { type RouteKind, routeKinds } from '../widget/route_kinds'
import { laterRoutes } from './later_routes'
import type { ArgsOf, ResultOf, RouteName } from './route_types'

type BuiltRouteName = Exclude<RouteName, keyof typeof laterRoutes>
interface BuiltRoute<N extends RouteName> {
  kind: RouteKind
  load: () => Promise<Page<PageState<ArgsOf<N>, ResultOf<N>>>>
}

const builtRoutes: { [N in BuiltRouteName]: BuiltRoute<N> } = {
  '/tipDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/tip_dialog').then(module => module.TipDialog),
  },
  '/loadingDialog': {
    kind: routeKinds.dialog,
    load: () => import('../widget/loading_dialog').then(module => module.LoadingDialog),
  },
}

const notReady = Object.entries(laterRoutes).map(([name, kind]) => [
  name,
  { kind, load: () => import('./not_ready_page').then(module => module.notReadyPage(name)) },
])

export const routes: Record<string, RouteEntry> = { ...Object.fromEntries(notReady), ...builtRoutes }
