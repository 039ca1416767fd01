import { appNavigator } from '../../navigation/navigator'
import { Glyph } from '../icons/glyph'
import { TipView } from '../state_views'
import styles from './friend_tips.module.css'

/** Stands in for the friends while they are first downloaded. */
export const SyncFriendsTip = () => (
  <div class={styles.tip} role="status">
    <div class={styles.badge}>
      <Glyph name="cloudDownload" size={40} />
    </div>
    {'朋友列表后台同步中，\n请勿离开APP~'}
  </div>
)

export const NoFriendsView = () => (
  <TipView
    image="images/ic_no_data.png"
    text={'好友列表是空的呢\n试试添加好友吧'}
    buttonText="添加"
    onTap={() => void appNavigator.push('/addFriend')}
  />
)
