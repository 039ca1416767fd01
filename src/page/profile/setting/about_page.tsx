import { phone } from '../../../channel/phone'
import { page, PageState } from '../../../navigation/page_state'
import { configuration } from '../../../utils/configuration'
import { LogoView } from '../../../widget/logo_view'
import styles from './about_page.module.css'
import { SettingFrame } from './setting_frame'

class AboutPageState extends PageState {
  readonly version = phone().appVersion
}

const { appName, feedbackEmail, userAgreementUrl, privacyPolicyUrl, legalNotice } = configuration

const introduction =
  '    zelmar，一款结合了人工智能的社交APP。zelmar将语音作为用户主要互动方式，为用户提供一个相较于图文更具视听效果的社交环境。\n\n'
const invitation = '    在使用过程中如有任何疑问或意见，请邮件至'

const Legal = () => (
  <footer class={styles.legal}>
    <a href={userAgreementUrl} target="_blank" rel="noreferrer">
      《用户协议》
    </a>
    <a href={privacyPolicyUrl} target="_blank" rel="noreferrer">
      《隐私政策》
    </a>
    <p>{legalNotice}</p>
  </footer>
)

export const AboutPage = page(AboutPageState, ({ state }) => (
  <SettingFrame state={state} title="关于zelmar" look="white" bottom={<Legal />}>
    <div class={styles.about}>
      <LogoView size={80} borderRadius={40} />
      <h2>{appName}·音视频</h2>
      <small>{state.version}</small>
      <p>
        {introduction}
        {invitation}
        <a href={`mailto:${feedbackEmail}`}>{feedbackEmail}</a>
        进行反馈。
      </p>
    </div>
  </SettingFrame>
))
