import type { ViewType } from '../../views'

/** Every view by its type. Loaded when first shown. */
export const browserViews: Record<string, ViewType> = {
  'quorbel/native_album': {
    events: 'quorbel/album_view_event_',
    load: () => import('./album_view'),
  },
  'quorbel/native_photo_selector': {
    events: 'quorbel/photo_selector_event_',
    load: () => import('./photo_selector_view'),
  },
  'quorbel/native_video_selector': {
    events: 'quorbel/video_selector_event_',
    load: () => import('./video_selector_view'),
  },
  'quorbel/native_audio_fft': { load: () => import('./spectrum_view') },
  camera: { load: () => import('./camera_view') },
  scanner: { events: 'scanner_event_', load: () => import('./scanner_view') },
  'quorbel/native_player': {
    events: 'quorbel/player_view_event_',
    load: () => import('./player_view'),
  },
  'quorbel/native_elements': { load: () => import('./elements_view') },
  'quorbel/native_video': {
    events: 'quorbel/video_view_event_',
    load: () => import('./canvas_view'),
  },
}
