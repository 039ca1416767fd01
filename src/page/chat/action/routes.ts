import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

export const chatActionRoutes = {
  '/photoSelector': {
    kind: routeKinds.sheet,
    load: () => import('./photo_selector').then(module => module.PhotoSelector),
  },
  '/videoSelector': {
    kind: routeKinds.sheet,
    load: () => import('./video_pick_pages').then(module => module.VideoSelector),
  },
  '/photosPreview': {
    kind: routeKinds.viewer,
    load: () => import('./photos_preview_page').then(module => module.PhotosPreviewPage),
  },
  '/videoPreview': {
    kind: routeKinds.viewer,
    load: () => import('./video_pick_pages').then(module => module.VideoPreviewPage),
  },
  '/takePicture': {
    kind: routeKinds.sheet,
    load: () => import('./take_picture_page').then(module => module.TakePicturePage),
  },
  '/startRecord': {
    kind: routeKinds.sheet,
    load: () => import('./video_pick_pages').then(module => module.StartRecordPage),
  },
  '/imageDetail': {
    kind: routeKinds.viewer,
    load: () => import('./image_detail_page').then(module => module.ImageDetailPage),
  },
  '/gallery': {
    kind: routeKinds.viewer,
    load: () => import('./gallery_page').then(module => module.GalleryPage),
  },
  '/videoDetail': {
    kind: routeKinds.viewer,
    load: () => import('./video_detail_page').then(module => module.VideoDetailPage),
  },
  '/audio': {
    kind: routeKinds.audioOverlay,
    load: () => import('./audio_detail_page').then(module => module.AudioDetailPage),
  },
  '/text': {
    kind: ({ title }) => (title ? routeKinds.standard : routeKinds.editorFade),
    load: () => import('./text_page').then(module => module.TextPage),
  },
} satisfies Partial<RouteTable>
