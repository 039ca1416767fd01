import { configuration } from '../utils/configuration'
import { BackBar } from '../widget/back_arrow'
import { page, PageState } from '../navigation/page_state'
import styles from './support_page.module.css'

class SupportPageState extends PageState {}

/** Helps those who receive no verification code. */
export const SupportPage = page(SupportPageState, ({ state }) => (
  <>
    <BackBar title="支持" onBack={() => state.pop()} />
    <main class={styles.text}>
      <p>1. 如果您无法收到手机验证码，请尝试使用邮箱登录。</p>
      <p>2. 如果您没有收到邮箱验证码，请检查验证邮件是否发送至垃圾箱。</p>
      <p>
        3. 如您有其他疑问，请邮件至{' '}
        <a href={`mailto:${configuration.feedbackEmail}`}>{configuration.feedbackEmail}</a>{' '}
        进行反馈，我们将全力为您解答。
      </p>
    </main>
  </>
))
