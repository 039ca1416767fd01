/** What a list has to show after its last request. */
export enum RefreshState {
  Visible,
  Network,
  Empty,
  ServerError,
  UserFrozen,
  UserLogout,
}

const byCode: Record<number, RefreshState> = {
  1000: RefreshState.Network,
  1001: RefreshState.ServerError,
  1002: RefreshState.ServerError,
  6299: RefreshState.UserFrozen,
  6300: RefreshState.UserLogout,
}

/** What a failed request makes of it; other failures leave it as it was. */
export const stateAfterFailure = (code: number, last: RefreshState) => byCode[code] ?? last
