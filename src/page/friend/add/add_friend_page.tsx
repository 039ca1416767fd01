import { account } from '../../../model/account'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import frame from '../friend.module.css'
import styles from './add.module.css'
import { AddFriendPageState } from './add_states'
import { RecommendedUser } from './recommended_user'

const SubAction = ({ icon, text, onTap }: { icon: IconType; text: string; onTap: () => void }) => (
  <button class={styles.action} onClick={onTap}>
    <CustomIcon iconType={icon} iconWidth={20} iconColor="#000" strokeWidth={1.6} />
    <span>{text}</span>
    <Glyph name="chevronRight" size={24} color="var(--text-dim)" />
  </button>
)

export const AddFriendPage = page(AddFriendPageState, ({ state }) => (
  <main class={frame.greyPage}>
    <BackBar onBack={() => state.pop()} title="添加好友" />
    <div class={frame.body}>
      <button class={styles.search} onClick={() => void appNavigator.push('/searchUser', { content: '' })}>
        <CustomIcon iconType={IconType.Search} iconWidth={18} iconColor="var(--text-hint)" strokeWidth={2} />
        zelmar号
      </button>
      <div class={styles.group}>
        <SubAction
          icon={IconType.QRCode}
          text="我的二维码"
          onTap={() => void appNavigator.push('/personalQRCodePage', { user: account.loginUser! })}
        />
        <SubAction icon={IconType.Scan} text="扫一扫加好友" onTap={() => void state.toQRCodeScanPage()} />
      </div>
      <div class={styles.group}>
        {state.users.map(user => (
          <RecommendedUser key={user.id} user={user} class={styles.row} />
        ))}
      </div>
    </div>
  </main>
))
