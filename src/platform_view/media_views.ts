import { nothing } from '../channel/method_channel'
import { flag, integer } from '../model/json'
import { type Created, EmbeddedView, type Hear } from './embedded_view'

/** All pictures of the phone, of which one is picked. */
export class AlbumPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_album'
  protected override readonly events = 'quorbel/album_view_event_'

  initData = () => this.call('initData', nothing, {})
}

/** The phone's pictures with a camera, to select some of them. */
export class PhotoSelectorPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_photo_selector'
  protected override readonly events = 'quorbel/photo_selector_event_'

  constructor(created: Created, hear: Hear, maxSelectCount: number) {
    super(created, hear, { maxSelectCount })
  }

  initData = () => this.call('initData', nothing, {})
  /** Adds one that was just taken. */
  insertPhoto = (path: string) => this.call('insertPhoto', flag(), { path })
  selectPhoto = (path: string) => this.call('selectPhoto', flag(), { path })
  unselectPhoto = (path: string) => this.call('unselectPhoto', flag(), { path })
}

/** The phone's videos with a camera, to select one. */
export class VideoSelectorPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_video_selector'
  protected override readonly events = 'quorbel/video_selector_event_'

  initData = () => this.call('initData', nothing, {})
  /** Adds one that was just recorded. The duration is in milliseconds. */
  insertVideo = (path: string, duration: number) => this.call('insertVideo', flag(), { path, duration })
}

/** What a music clip sounds like, along which the user moves the part to use. */
export class AudioFftPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_audio_fft'

  constructor(
    readonly elementId: string,
    readonly path: string,
    created: Created,
  ) {
    super(created, undefined, { elementId, path })
  }

  initData = () => this.call('initData', nothing)
  play = () => this.call('play', nothing)
  /** Where the chosen part begins, in microseconds. */
  cutStart = () => this.call('cutStart', integer())
}

/** The time line of the video that is being edited. */
export class EditContainerPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_elements'

  protected override dispose() {
    if (this.isCreated) void this.call('release', nothing)
    super.dispose()
  }
}
