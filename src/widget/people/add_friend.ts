import { account } from '../../model/account'
import { type SimpleUser, User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar, showToast } from '../../utils/message'

/**
 * Makes somebody a friend, or opens the request form when that person wants to be asked. `onAdded` takes the place
 * of the toast. The stores follow when the server tells of the new friendship.
 */
export async function addFriend(
  user: User | SimpleUser,
  onAdded = () => showToast(`你添加${user.displayName}为好友了`),
): Promise<void> {
  const isSameAccount = account.watch()
  const opener = appNavigator.top
  const reply = await appNavigator.showBusy(HttpApi.addFriend({ friendId: user.id }))
  if (!isSameAccount()) return
  if (reply.code !== 0) showErrorSnackBar(reply.msg)
  else if (!reply.isNeedVerify) onAdded()
  else if (appNavigator.top === opener)
    void appNavigator.push('/addFriendRequest', {
      user: user instanceof User ? user : User.fromSimpleUser(user),
    })
}
