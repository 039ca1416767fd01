import { OwnChanges } from '../../answers/own_changes'
import { whenOnlineAgain } from '../../answers/when_online'
import { UserCache } from '../../cache/people/user_cache'
import { eventBus } from '../../eventbus/event_bus'
import { UpdateUserInfoEvent, UpdateUserProfileEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { RelationType } from '../../model/enum/enums'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import type { Reply } from '../../net/http_api/endpoint'
import type { UserInfoResponse } from '../../net/response/account_responses'
import { FailureCode, isUnsure, isUnanswered } from '../../net/response/failure_code'
import { fireException } from '../../utils/exceptions'
import { waitBriefly } from '../../utils/pause'
import { PreferenceData } from '../../utils/preferences'

/** Of his own profile. */
export const loginUserChanges = new OwnChanges<User>()

/** Shows the signed-in user as he is stored, with what is still on its way to the server. */
function showLoginUser() {
  PreferenceData.loadLoginUser()
  account.loginUser = loginUserChanges.applyTo(account.loginUser!, loginUserChanges.mark)
  eventBus.fire(new UpdateUserProfileEvent())
}

/**
 * Sends a change of the signed-in user's profile. Its fields are shown from now on, unless they are refused. Every
 * reply brings the whole profile, to be kept with `saveLoginUser`: so one change waits for the other.
 */
export async function changeLoginUser<Fields extends Partial<User>>(
  fields: Fields,
  send: (fields: Fields) => Promise<Reply<UserInfoResponse>>,
): Promise<Reply<UserInfoResponse> | undefined> {
  const id = account.loginUserId
  const sending = loginUserChanges.save(id, fields, async () => {
    const reply = await send(fields)
    return reply.code === 0 ? reply : afterFailure(reply, id, fields)
  })
  showLoginUser()
  const reply = await sending
  if (reply && reply.code !== 0) showLoginUser()
  if (reply && (isUnsure(reply) || isUnanswered(reply))) void fetchLoginUser()
  return reply
}

/** After a lost reply only the server knows what he is called, and looks like. */
async function fetchLoginUser() {
  const { mark } = loginUserChanges
  const reply = await HttpApi.getUserProfile({ friendId: account.loginUserId })
  if (isUnanswered(reply)) fetchWhenOnline()
  // What has been changed meanwhile came with a newer profile.
  else if (reply.code === 0 && mark === loginUserChanges.mark) saveLoginUser(reply.user)
}

const fetchWhenOnline = whenOnlineAgain(fetchLoginUser)

/**
 * The failure, unless the change has been made all the same. After a lost reply an equal request may be refused: a picture
 * can be set once by its grant, and a user number once a year.
 */
async function afterFailure(failure: Reply<UserInfoResponse>, id: string, fields: Partial<User>) {
  const profile = await waitBriefly(HttpApi.getUserProfile({ friendId: id }))
  if (profile?.code !== 0) return failure
  const wanted = Object.entries(fields)
  const holds = wanted.every(([field, value]) => profile.user[field as keyof User] === value)
  return holds && (wanted.length || failure.code === FailureCode.GrantUsed) ? profile : failure
}

/** Keeps the signed-in user as the server returned him after a change, and tells the screens that show him. */
export function saveLoginUser(user: User) {
  // A reply that outlived its account must not sign that account in again.
  if (user.id !== account.loginUserId) return
  PreferenceData.saveUserInfo(user)
  showLoginUser()
  void saveAmongPeople(user)
}

/** From there the messages, the groups and the friends have him. */
async function saveAmongPeople(user: User) {
  const isSameAccount = account.watch()
  await UserCache.insertOrUpdateUser(user, RelationType.LoginUser).catch(fireException)
  if (isSameAccount()) eventBus.fire(new UpdateUserInfoEvent(user))
}
