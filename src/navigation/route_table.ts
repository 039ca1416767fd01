import type { Page, PageState } from './page_state'
import { type RouteKind, routeKinds } from './route_kinds'
import type { ArgsOf, ResultOf, RouteName } from './route_types'

/** How a screen comes in, and where its code is. */
interface RouteRow<N extends RouteName> {
  kind: RouteKind | ((args: ArgsOf<N>) => RouteKind)
  load: () => Promise<Page<PageState<ArgsOf<N>, ResultOf<N>>>>
}

/** Each area holds its part of this in its `routes.ts`. */
export type RouteTable = { [N in RouteName]: RouteRow<N> }

/** Gives a function that makes a screen's row of the module that holds it and of its name there. */
export const rowsOf =
  <Kind>(kind: Kind) =>
  <Module, Name extends keyof Module>(load: () => Promise<Module>, name: Name) => ({
    kind,
    load: async () => (await load())[name],
  })

export const standard = rowsOf(routeKinds.standard)
export const instant = rowsOf(routeKinds.instant)
export const instantOverlay = rowsOf(routeKinds.instantOverlay)
export const instantDialog = rowsOf(routeKinds.instantDialog)
export const dialog = rowsOf(routeKinds.dialog)
export const viewer = rowsOf(routeKinds.viewer)
export const overlay = rowsOf(routeKinds.overlay)
export const audioOverlay = rowsOf(routeKinds.audioOverlay)
export const editorFade = rowsOf(routeKinds.editorFade)
export const sheet = rowsOf(routeKinds.sheet)
export const dimmedSheet = rowsOf(routeKinds.dimmedSheet)
export const albumSheet = rowsOf(routeKinds.albumSheet)
export const mentionSheet = rowsOf(routeKinds.mentionSheet)
