import { routeKinds } from '../../../navigation/route_kinds'
import type { ArgsOf } from '../../../navigation/route_types'
import { type RouteTable, audioOverlay, rowsOf, sheet, viewer } from '../../../navigation/route_table'

export const chatActionRoutes = {
  '/photoSelector': sheet(() => import('./photo_selector'), 'PhotoSelector'),
  '/videoSelector': sheet(() => import('./video_pick_pages'), 'VideoSelector'),
  '/photosPreview': viewer(() => import('./photos_preview_page'), 'PhotosPreviewPage'),
  '/videoPreview': viewer(() => import('./video_pick_pages'), 'VideoPreviewPage'),
  '/takePicture': sheet(() => import('./take_picture_page'), 'TakePicturePage'),
  '/startRecord': sheet(() => import('./video_pick_pages'), 'StartRecordPage'),
  '/imageDetail': viewer(() => import('./image_detail_page'), 'ImageDetailPage'),
  '/gallery': viewer(() => import('./gallery_page'), 'GalleryPage'),
  '/videoDetail': viewer(() => import('./video_detail_page'), 'VideoDetailPage'),
  '/audio': audioOverlay(() => import('./audio_detail_page'), 'AudioDetailPage'),
  '/text': rowsOf(({ title }: ArgsOf<'/text'>) => (title ? routeKinds.standard : routeKinds.editorFade))(
    () => import('./text_page'),
    'TextPage',
  ),
} satisfies Partial<RouteTable>
