/** The entries of a message's or comment's long-press menu. */
export enum EditMenuType {
  Collection,
  Copy,
  Delete,
  Like,
  Multiple,
  Reply,
  Withdraw,
}

/** What such a menu is about. */
export enum MenuSourceType {
  /** The voice of a post. */
  MediaAudio,
  /** A comment. */
  MediaChat,
  /** A message of a conversation. */
  Chat,
  /** The text of a post. */
  MediaContent,
  MediaVideo,
  /** One picture of a post. */
  MediaAlbum,
}
