/** Background music or a sound that the video editor offers. */
export interface Music {
  /** Made when the entry is read; tells two entries apart. */
  id: string
  name: string
  cover: string
  url: string
  /** As it is shown. */
  duration: string
  /** Where the file lies once it has been downloaded. */
  localPath: string
}

export enum MusicState {
  Cloud,
  Loading,
  Downloaded,
  Prepared,
  GenCache,
  PrepareUse,
}
