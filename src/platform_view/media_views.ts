import { nothing } from '../channel/method_channel'
import { flag, integer, type JsonMap } from '../model/json'
import { EmbeddedView, noParams } from './embedded_view'

type Created = (id: number) => void
type Hear = (event: JsonMap) => void

/** All pictures of the phone, of which one is picked. */
export class AlbumPlatformView extends EmbeddedView {
  protected readonly names = {
    viewType: 'quorbel/native_album',
    methods: 'quorbel/native_album_',
    events: 'quorbel/album_view_event_',
  }

  constructor(created: Created, hear: Hear) {
    super(noParams, created, hear)
  }

  initData = () => this.call('initData', nothing, {})
}

/** The phone's pictures with a camera, to select some of them. */
export class PhotoSelectorPlatformView extends EmbeddedView {
  protected readonly names = {
    viewType: 'quorbel/native_photo_selector',
    methods: 'quorbel/native_photo_selector_',
    events: 'quorbel/photo_selector_event_',
  }

  constructor(created: Created, hear: Hear, maxSelectCount: number) {
    super({ maxSelectCount }, created, hear)
  }

  initData = () => this.call('initData', nothing, {})
  /** Adds one that was just taken. */
  insertPhoto = (path: string) => this.call('insertPhoto', flag(), { path })
  selectPhoto = (path: string) => this.call('selectPhoto', flag(), { path })
  unselectPhoto = (path: string) => this.call('unselectPhoto', flag(), { path })
}

/** The phone's videos with a camera, to select one. */
export class VideoSelectorPlatformView extends EmbeddedView {
  protected readonly names = {
    viewType: 'quorbel/native_video_selector',
    methods: 'quorbel/native_video_selector_',
    events: 'quorbel/video_selector_event_',
  }

  constructor(created: Created, hear: Hear) {
    super(noParams, created, hear)
  }

  initData = () => this.call('initData', nothing, {})
  /** Adds one that was just recorded. The duration is in milliseconds. */
  insertVideo = (path: string, duration: number) => this.call('insertVideo', flag(), { path, duration })
}

/** What a music clip sounds like, along which the user moves the part to use. */
export class AudioFftPlatformView extends EmbeddedView {
  protected readonly names = {
    viewType: 'quorbel/native_audio_fft',
    methods: 'quorbel/native_audio_fft_',
  }

  constructor(
    readonly elementId: string,
    readonly path: string,
    created: Created,
  ) {
    super({ elementId, path }, created)
  }

  initData = () => this.call('initData', nothing)
  play = () => this.call('play', nothing)
  /** Where the chosen part begins, in microseconds. */
  cutStart = () => this.call('cutStart', integer())
}

/** The time line of the video that is being edited. */
export class EditContainerPlatformView extends EmbeddedView {
  protected readonly names = {
    viewType: 'quorbel/native_elements',
    methods: 'quorbel/native_elements_',
  }

  constructor() {
    super(noParams)
  }

  protected override dispose() {
    if (this.isCreated) void this.call('release', nothing)
    super.dispose()
  }
}
