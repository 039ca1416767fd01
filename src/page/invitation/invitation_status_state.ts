import { nowInSeconds, stopwatch } from '../../model/time'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import type { InvitationCodeInfo, InviteUserInfo } from '../../net/response/account_responses'
import { PageState, state } from '../../navigation/page_state'

/** In seconds, between two looks at who has signed in. */
const interval = 15

interface Args {
  invitationCode: InvitationCodeInfo
  /** Those who have signed in with the code. */
  users: User[]
  /** When each of them did, in the same order. */
  inviteUsersInfo: InviteUserInfo[]
}

export class InvitationStatusState extends PageState<Args> {
  remainingSeconds = 0
  minLoginUserCount = 5
  users: User[] = []
  inviteUsersInfo: InviteUserInfo[] = []
  @state accessor isContinuing = false
  readonly #age = stopwatch()

  override initState() {
    const { invitationCode, users, inviteUsersInfo } = this.args
    Object.assign(this, { users, inviteUsersInfo, remainingSeconds: invitationCode.validDuration })
    void this.#load()
    const timer = setInterval(() => this.#tick(), 1000)
    this.endWith(() => clearInterval(timer))
  }

  get isComplete(): boolean {
    return this.users.length >= this.minLoginUserCount
  }

  /** By the clock: the ticks of a sleeping phone don't come. */
  #tick() {
    const before = this.remainingSeconds
    this.remainingSeconds = Math.round(this.args.invitationCode.validDuration - this.#age() / 1000)
    if (this.remainingSeconds <= 0) return this.pop()
    if (Math.ceil(before / interval) !== Math.ceil(this.remainingSeconds / interval)) void this.#load()
    this.redraw()
  }

  async #load() {
    const reply = await HttpApi.invitationCodeState({ invitationCode: this.args.invitationCode.code })
    if (reply.code !== 0) return
    const { minLoginUserCount, users, inviteUsersInfo } = reply
    Object.assign(this, { minLoginUserCount, users, inviteUsersInfo })
    this.redraw()
  }
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** 59 is 00:59 and 3601 is 01:00:01. */
export function formatTime(seconds: number): string {
  const hours = Math.trunc(seconds / 3600)
  const fields = [Math.trunc(seconds / 60) % 60, seconds % 60]
  return (hours ? [hours, ...fields] : fields).map(twoDigits).join(':')
}

/** How long ago somebody signed in. */
export function formatAge(loginTime: string, now = nowInSeconds()): string {
  const minutes = Math.trunc((now - Number(loginTime)) / 60)
  return minutes > 0 ? `${minutes}分钟` : '1秒'
}
