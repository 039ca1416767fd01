/** What became of the request for a voice's page. */
export enum AISpeakerState {
  Loading,
  Deleted,
  NoPermission,
  Visible,
  Network,
  UserFrozen,
  UserLogout,
  UnKnow,
}
