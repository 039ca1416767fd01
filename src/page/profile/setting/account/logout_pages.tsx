// Deleting the account: the warnings, then the code.
import { appNavigator } from '../../../../navigation/navigator'
import { page, PageState } from '../../../../navigation/page_state'
import { Glyph } from '../../../../widget/icons/glyph'
import { SettingFrame } from '../setting_frame'
import styles from './account.module.css'
import { IdentityCheck } from './code_form'
import { LogoutConfirmPageState } from './code_states'

const title = '注销账号'
const consequences = [
  '1.当前账号对应的手机号无法再登录、使用该zelmar账号',
  '2.个人主页将只显示头像、昵称信息，同时显示「用户已注销」提示字样',
  '3.账号下的个人资料、动态列表、好友列表等数据无法找回',
  '4.注销后该账号对应的手机号短期内不可重新注册新账号',
]

class LogoutPageState extends PageState {}

export const LogoutPage = page(LogoutPageState, ({ state }) => (
  <SettingFrame state={state} title={title} look="white">
    <div class={styles.warnings}>
      <h2>
        <Glyph name="error" size={30} color="var(--error)" />
        重要提醒
      </h2>
      <p>注销账号前请认真阅读以下重要提醒。账号注销后，您将无法再使用该账号，包括但不限于:</p>
      <ul>
        {consequences.map(text => (
          <li key={text}>{text}</li>
        ))}
      </ul>
      <button class={styles.greyButton} onClick={() => void appNavigator.push('/logout_confirm')}>
        下一步
      </button>
    </div>
  </SettingFrame>
))

export const LogoutConfirmPage = page(LogoutConfirmPageState, ({ state }) => (
  <IdentityCheck state={state} title={title} action="注销账号" codeLength={11} />
))
