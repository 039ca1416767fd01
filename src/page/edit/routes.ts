import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const editRoutes = {
  '/editVideo': {
    kind: routeKinds.standard,
    load: () => import('./edit_video_page').then(module => module.EditVideoPage),
  },
  '/mediaVideoSelector': {
    kind: routeKinds.sheet,
    load: () => import('./clip_pages').then(module => module.MediaVideoSelectorPage),
  },
  '/mediaVideoPreview': {
    kind: routeKinds.viewer,
    load: () => import('./clip_pages').then(module => module.MediaVideoPreviewPage),
  },
} satisfies Partial<RouteTable>
