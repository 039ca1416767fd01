import type { Page, PageState } from './page_state'
import type { RouteKind } from './route_kinds'
import type { ArgsOf, ResultOf, RouteName } from './route_types'

/** How a screen comes in, and where its code is. */
interface RouteRow<N extends RouteName> {
  kind: RouteKind | ((args: ArgsOf<N>) => RouteKind)
  load: () => Promise<Page<PageState<ArgsOf<N>, ResultOf<N>>>>
}

/** Each area holds its part of this in its `routes.ts`. */
export type RouteTable = { [N in RouteName]: RouteRow<N> }
