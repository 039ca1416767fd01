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
