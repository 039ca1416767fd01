import { DatabaseManager } from '../../cache/database_manager'
import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { TokenInvalidEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { User } from '../../model/user'
import { HttpErrorResponse } from '../../net/network'
import { fireException } from '../../utils/exceptions'
import { showErrorSnackBar } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { mqttClient } from '../messages/push_client'
import { silence } from '../sound/silence'

/** The database comes first: whoever counts as signed in can receive and store messages. */
export async function signIn(token: string, user: User) {
  await DatabaseManager.init(user)
  PreferenceData.saveToken(token)
  PreferenceData.saveUserInfo(user)
  PreferenceData.loadLoginUser()
}

/**
 * Leaves nothing of the user in memory or in reach. His database stays on the phone, for his next sign-in, unless the
 * account is closed.
 */
export async function signOut({ isClosed = false } = {}) {
  const user = account.loginUser
  silence()
  // At one go: a message that arrived in between would be skipped as nobody's, and acknowledged.
  PreferenceData.cleanUserInfo()
  mqttClient.disconnect(true)
  const closed = DatabaseManager.clean()
  // In its turn: after that, and before anybody can sign in again.
  if (isClosed && user) DatabaseManager.delete(user).catch(fireException)
  await closed
}

/**
 * The server has ended the sign-in: the user is told why he has to sign in again. The codes don't say whether another
 * phone has taken over or the account is closed; it is if that was asked for, and no reply came.
 */
export function leaveEndedSession(): Promise<void> {
  showErrorSnackBar(HttpErrorResponse.tokenExpired.msg)
  return signOut({ isClosed: PreferenceData.isPerhapsClosed.getValue() })
}

/** For the app's root: ends what can't go on, be it the user's session or this whole window. */
export function superviseSession(onSignedOut: () => void) {
  void phone().replaced.then(() => mqttClient.stop())
  return eventBus.on(TokenInvalidEvent, () => {
    // Before sign-in every request that needs a token says so.
    if (account.loginUser) void leaveEndedSession().finally(onSignedOut)
  })
}
