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
