import { type RouteKind, routeKinds } from '../../navigation/route_kinds'

/** A composer lies at the foot of a barely dimmed screen; a tap above it closes it. */
export const composerRoute: RouteKind = { ...routeKinds.dialog, barrier: 0x1a000000 }
