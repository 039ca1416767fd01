import { GroupCache } from '../src/cache/group_cache'
import { UserCache } from '../src/cache/user_cache'
import { User } from '../src/model/user'
import { appNavigator } from '../src/navigation/navigator'
import { routes } from '../src/page/routes'
import { showToast } from '../src/utils/message'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/navigator_view'
import { Openers } from './openers'
import { Phone } from './phone'
import { friends } from './sandbox_phone'

appNavigator.install(routes, '/login')
await Promise.all([UserCache.syncFriends(), GroupCache.syncGroups()])

const tell = (ids?: string[]) => showToast(ids?.join('\n') ?? 'nothing')

const openers = {
  groupsSelector: () => appNavigator.push('/groupsSelector', { selectedGroupIds: [] }).then(tell),
  friendChatSelector: () => appNavigator.push('/friendChatSelector'),
  lockedFriends: () =>
    appNavigator
      .push('/friendsSelector', {
        selectedUserIds: friends.slice(0, 4).map(({ id }) => id),
        title: '添加黑名单用户',
        actionText: '添加',
        skipSelectedUserIds: true,
      })
      .then(tell),
  friendList: () => appNavigator.push('/friendList'),
  remark: () => appNavigator.push('/editFriendRemark', { user: User.fromSimpleUser(friends[1]!) }),
}

/** The screens around friends that lie far from home, or that no tap reaches. */
export default () => (
  <Phone>
    <Openers openers={openers} />
    <NavigatorView navigator={appNavigator} />
    <MessageOverlay />
  </Phone>
)
