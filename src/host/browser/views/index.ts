import type { ViewType } from '../../views'

/** Every view by its type. Loaded when first shown. */
export const browserViews: Record<string, ViewType> = {
  'quorbel/native_album': {
    methods: 'quorbel/native_album_',
    events: 'quorbel/album_view_event_',
    load: () => import('./album_view'),
  },
  'quorbel/native_photo_selector': {
    methods: 'quorbel/native_photo_selector_',
    events: 'quorbel/photo_selector_event_',
    load: () => import('./photo_selector_view'),
  },
  'quorbel/native_video_selector': {
    methods: 'quorbel/native_video_selector_',
    events: 'quorbel/video_selector_event_',
    load: () => import('./video_selector_view'),
  },
  'quorbel/native_audio_fft': {
    methods: 'quorbel/native_audio_fft_',
    load: () => import('./spectrum_view'),
  },
  'quorbel/native_player': {
    methods: 'quorbel/native_player_',
    events: 'quorbel/player_view_event_',
    load: () => import('./player_view'),
  },
  'quorbel/native_elements': {
    methods: 'quorbel/native_elements_',
    load: () => import('./elements_view'),
  },
  'quorbel/native_video': {
    methods: 'quorbel/native_video_',
    events: 'quorbel/video_view_event_',
    load: () => import('./canvas_view'),
  },
}
