import type { Music, MusicState } from '../../model/music'
import type { ElementEditAction, RenderElement } from '../../model/render_element'

export class EditElementEvent {
  constructor(
    readonly action: ElementEditAction,
    readonly element: RenderElement,
  ) {}
}

/** The present frame under each filter, as encoded pictures. */
export class PreviewFilterEvent {
  constructor(readonly data: Uint8Array<ArrayBuffer>[]) {}
}

export class VideoExportEvent {
  constructor(
    readonly progress: number,
    readonly isDone: boolean,
  ) {}
}

/** Clips to insert before the one at `index`. */
export class AddVideosEvent {
  constructor(
    readonly index: number,
    readonly paths: string[],
  ) {}
}

export class MusicConfigEvent {
  constructor(
    readonly musics: Music[],
    readonly sounds: Music[],
  ) {}
}

export class MusicEvent {
  constructor(
    readonly music: Music,
    /** Where within the music to begin, in microseconds. */
    readonly start: number,
  ) {}
}

export class MusicItemSelectEvent {
  constructor(
    readonly musicId: string,
    readonly state: MusicState,
  ) {}
}

/** Whether the music list may scroll: not while a finger is on a waveform. */
export class OnPanNativeFFTViewEvent {
  constructor(readonly scrollable: boolean) {}
}
