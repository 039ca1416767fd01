import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatActionRoutes = {
  '/photoSelector': { kind: routeKinds.sheet },
  '/videoSelector': { kind: routeKinds.sheet },
  '/photosPreview': { kind: routeKinds.viewer },
  '/videoPreview': { kind: routeKinds.viewer },
  '/takePicture': { kind: routeKinds.sheet },
  '/startRecord': { kind: routeKinds.sheet },
  '/imageDetail': { kind: routeKinds.viewer },
  '/gallery': { kind: routeKinds.viewer },
  '/videoDetail': { kind: routeKinds.viewer },
  '/audio': { kind: routeKinds.audioOverlay },
  '/text': { kind: ({ title }) => (title ? routeKinds.standard : routeKinds.editorFade) },
} satisfies Partial<RouteTable>
