// What a picture or video event asks of the pickers. Never leaves the process.

export enum PictureAction {
  /** A new picture was taken: add it. */
  Insert,
  Select,
  Unselect,
}

export enum VideoAction {
  /** A new clip was recorded: add it. */
  Insert,
}
