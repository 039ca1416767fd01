import { type RouteTable, sheet, standard, viewer } from '../../navigation/route_table'

export const editRoutes = {
  '/editVideo': standard(() => import('./edit_video_page'), 'EditVideoPage'),
  '/mediaVideoSelector': sheet(() => import('./clip_pages'), 'MediaVideoSelectorPage'),
  '/mediaVideoPreview': viewer(() => import('./clip_pages'), 'MediaVideoPreviewPage'),
} satisfies Partial<RouteTable>
