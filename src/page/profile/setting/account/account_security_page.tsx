import { appNavigator } from '../../../../navigation/navigator'
import { page } from '../../../../navigation/page_state'
import { SubItem, SubSwitchAction } from '../../../../widget/setting_rows'
import { Card, SettingFrame } from '../setting_frame'
import styles from './account.module.css'
import { AccountSecurityPageState } from './account_security_page_state'

export const AccountSecurityPage = page(AccountSecurityPageState, ({ state }) => (
  <SettingFrame state={state} title="账号安全">
    <Card>
      <SubSwitchAction
        title="加好友需要验证"
        titleColor="#000c"
        value={state.needVerify.value}
        onChange={value => void state.needVerify.change(value)}
      />
    </Card>
    <Card gapAbove={15}>
      <p class={styles.bindings}>
        手机号/邮箱<small>{state.bindings}</small>
      </p>
      <SubItem title="注销账号" onTap={() => void appNavigator.push('/logout')} />
    </Card>
  </SettingFrame>
))
