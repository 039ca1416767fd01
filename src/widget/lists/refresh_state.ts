import { HttpErrorResponse } from '../../net/network'
import { FailureCode } from '../../net/response/failure_code'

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
  [FailureCode.Offline]: RefreshState.Network,
  [FailureCode.NoAnswer]: RefreshState.ServerError,
  [FailureCode.BadAnswer]: RefreshState.ServerError,
  [FailureCode.AccountFrozen]: RefreshState.UserFrozen,
  [FailureCode.AccountClosed]: RefreshState.UserLogout,
}

/** What a failed request makes of it; other failures leave it as it was. */
export const stateAfterFailure = (code: number, last: RefreshState) => byCode[code] ?? last

/** What a list says when the server hasn't answered. */
export const failureTexts: Partial<Record<RefreshState, string>> = {
  [RefreshState.Network]: HttpErrorResponse.network.msg,
  [RefreshState.ServerError]: HttpErrorResponse.unexpected.msg,
}
