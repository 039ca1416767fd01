import type { PictureAction, VideoAction } from '../../model/enum/picker_actions'

export class SelectedPicturesEvent {
  constructor(readonly paths: string[]) {}
}

export class SelectedVideoEvent {
  constructor(readonly path: string) {}
}

export class PictureActionEvent {
  constructor(
    readonly action: PictureAction,
    readonly path: string,
  ) {}
}

export class VideoActionEvent {
  constructor(
    readonly action: VideoAction,
    readonly path: string,
    /** In microseconds. */
    readonly duration: number,
  ) {}
}

/** A picture of the album, or a sticker. */
export class StickerSelectEvent {
  constructor(readonly selectPath: string) {}
}
