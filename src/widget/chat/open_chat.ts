import { UserCache } from '../../cache/people/user_cache'
import { account } from '../../model/account'
import { Session } from '../../model/session'
import { SimpleUser, type User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { showToast } from '../../utils/message'

/** The service account that reads what users have to say. */
const feedbackUserId = '1000000000'

export const sessionWith = (user: User) => Session.fromFriend(SimpleUser.fromUser(user))

/**
 * Opens the conversation with somebody right above the home screen, whatever lay between, or above a post that is being
 * written: that isn't given up without a question.
 */
export function toChatPage(user: User) {
  void appNavigator.pushAndRemoveUntil('/chat', ({ name }) => name === '/home' || name === '/addMedia', {
    session: sessionWith(user),
  })
}

/** Opens the conversation with the service account above the present screen. */
export async function toFeedbackChat() {
  const isCurrent = account.watch()
  const user = await UserCache.queryUser(feedbackUserId)
  if (!isCurrent()) return
  if (user) void appNavigator.push('/chat', { session: sessionWith(user) })
  else showToast('获取意见反馈信息失败')
}
