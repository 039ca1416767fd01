import { eventBus } from '../eventbus/event_bus'
import { UpdateUserInfoEvent, UpdateUserProfileEvent } from '../eventbus/events'
import { account } from '../model/account'
import type { User } from '../model/user'
import { PreferenceData } from '../utils/preferences'

/**
 * Keeps the signed-in user as the server returned him after a change, and tells the screens that show his profile.
 * With `tellsLists`, those that show him among other people hear of it, too.
 */
export function saveLoginUser(user: User, { tellsLists = false } = {}) {
  // A reply that outlived its account must not sign that account in again.
  if (user.id !== account.loginUserId) return
  PreferenceData.saveUserInfo(user)
  PreferenceData.loadLoginUser()
  eventBus.fire(new UpdateUserProfileEvent())
  if (tellsLists) eventBus.fire(new UpdateUserInfoEvent(user))
}
