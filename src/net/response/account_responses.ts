import { asText, flag, integer, JsonRecord, readKey, required, text } from '../../model/json'
import { LoginRecord } from '../../model/login_record'
import { User } from '../../model/user'
import { BaseResponse } from './base_response'
import { all, from, many, one, readable, view } from './view'

export class InvitationCodeInfo extends JsonRecord {
  code = ''
  /** The seconds for which it stays valid. */
  validDuration = 0

  static override fields = this.table<InvitationCodeInfo>({
    code: required(text()),
    validDuration: required(integer()),
  })
}

/** The sign-in of somebody who used the invitation code. */
export class InviteUserInfo extends JsonRecord {
  /** Seconds since the epoch, as text. */
  loginTime = ''

  static override fields = this.table<InviteUserInfo>({ loginTime: required(text()) })
}

export class TempLoginResponse extends view({ tempUserId: text(), tempToken: text() }) {}

export class LoginResponse extends view({
  registered: flag(),
  token: text(),
  user: one(User),
  invitationCode: one(InvitationCodeInfo),
}) {}

export class AutoLoginResponse extends view({ token: text() }) {}

export class GenInvitationCodeResponse extends view({
  invitationCode: from('code', asText()),
  minLoginUserCount: integer(),
}) {}

export class InvitationCodeStateResponse extends view({
  invitationCode: one(InvitationCodeInfo),
  minLoginUserCount: integer(),
  users: all(User),
  /** One for each of `users`, in the same order. */
  inviteUsersInfo: all(InviteUserInfo),
}) {}

/** What the account is bound to; empty where it isn't. */
export class GetUserLoginInfoResponse extends view({ email: text(), phoneNumber: asText() }) {}

export class GetLatestLoginRecordsResponse extends view({ records: many(LoginRecord) }) {}

/** The signed-in user's changed profile. */
export class UserInfoResponse extends view({ user: one(User) }) {}

/** An entry of the frequently asked questions. */
export class Question extends JsonRecord {
  question = ''
  answer = ''

  static override fields = this.table<Question>({ question: text(), answer: text() })
}

export class QuestionsResponse extends BaseResponse {
  get questions() {
    return readKey({ data: this.data }, 'data', readable(Question))
  }
}
