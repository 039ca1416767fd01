/** A text, picture, sound or filter laid over an edited video. */
export interface RenderElement {
  id: string
  /** On the video's time line, in microseconds. */
  start: number
  duration: number
  /** The box on the canvas. */
  position?: { x: number; y: number }
  size: { width: number; height: number }
  /** In radians. */
  rotation: number
}

/** What has happened to an element. */
export enum ElementEditAction {
  Add,
  Delete,
  Copy,
  Rotate,
  Resize,
  Translate,
  Focus,
  Unfocus,
  Drag,
  Update,
  InitData,
  Split,
  Speed,
  Volume,
  Animation,
}
