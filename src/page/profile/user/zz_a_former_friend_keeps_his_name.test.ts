import { expect, test } from 'vitest'
import { UserCache } from '../../../cache/people/user_cache'
import { RelationType } from '../../../model/enum/enums'
import { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { startScreen } from '../../../testing/screens'
import { until } from '../../../testing/waiting'
import { BottomMenuAction } from '../../../widget/dialogs/bottom_menu'
import { UserProfilePageState } from './user_profile_page_state'

test('a friend who took a new name while his profile was open bears it also after he is deleted', async () => {
  await newPhone()
  await signIn('me')
  hearMessages()
  const friend = (name: string) => User.of({ id: 'li', name, state: 1 })
  await UserCache.insertOrUpdateUser(friend('李四'), RelationType.Friend)
  answerRequests({ '/friend/delete_friend': {} })
  const profile = startScreen(new UserProfilePageState(), { user: friend('李四') })
  await until(() => profile.relation === RelationType.Friend)
  await UserCache.insertOrUpdateUser(friend('李新'), RelationType.Friend)
  const deletion = profile.showBottomMenu()
  appNavigator.pop(BottomMenuAction.DeleteUser)
  await deletion
  expect([await UserCache.isFriend('li'), (await UserCache.queryUser('li'))?.name]).toEqual([false, '李新'])
})
