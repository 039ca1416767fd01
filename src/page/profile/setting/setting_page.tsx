import { phone } from '../../../channel/phone'
import { NotificationSource } from '../../../model/enum/app_state'
import { appNavigator } from '../../../navigation/navigator'
import { page, PageState } from '../../../navigation/page_state'
import { askToSignOut } from '../../../widget/leave_account'
import { SubItem } from '../../../widget/setting_rows'
import styles from './setting.module.css'
import { Card, SettingFrame } from './setting_frame'

class SettingPageState extends PageState {
  readonly version = phone().appVersion
  readonly logoutUser = askToSignOut
}

const rows: [title: string, open: () => unknown][] = [
  ['账号安全', () => appNavigator.push('/account_security')],
  ['播放设置', () => appNavigator.push('/playerSetting')],
  ['消息设置', () => appNavigator.push('/message_setting')],
  ['动态设置', () => appNavigator.push('/media_setting')],
  ['所有通知', () => appNavigator.push('/notificationList', { source: NotificationSource.All })],
  ['黑名单', () => appNavigator.push('/blacklist')],
  ['清理缓存', () => appNavigator.push('/cleanCache')],
]

export const SettingPage = page(SettingPageState, ({ state }) => (
  <SettingFrame state={state} title="设置">
    <Card>
      <SubItem title="关于zelmar" subText={state.version} onTap={() => void appNavigator.push('/about')} />
      {rows.map(([title, open]) => (
        <SubItem key={title} title={title} onTap={open} />
      ))}
    </Card>
    <Card>
      <button class={styles.signOut} onClick={state.logoutUser}>
        <span>退出登录</span>
      </button>
    </Card>
  </SettingFrame>
))
