import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { configuration } from '../../utils/configuration'
import { GradientLoadingButton } from '../../widget/waiting/loading_buttons'
import { Glyph } from '../../widget/icons/glyph'
import { LoadingView } from '../../widget/waiting/loading_view'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { SendCodeButton } from '../../widget/send_code_button'
import { LimitedField } from '../../widget/text/limited_field'
import { AppleIcon, GoogleIcon } from './brand_icons'
import styles from './login_page.module.css'
import { LoginPageState } from './login_page_state'

const closeKeyboard = () => (document.activeElement as HTMLElement | null)?.blur()

export const LoginPage = page(LoginPageState, ({ state }) => (
  <div class={styles.page}>
    <Sheet>
      <main class={styles.content}>
        <h1>登录</h1>
        <button class={styles.provider} onClick={() => void state.signInWithAccount('google')}>
          <GoogleIcon />
          谷歌登录
        </button>
        <button class={styles.provider} onClick={() => void state.signInWithAccount('apple')}>
          <AppleIcon />
          苹果登录
        </button>
        <p class={styles.separator}>或者使用邮箱/手机号登录</p>
        {/* So that the keyboard's Enter presses the button below. */}
        <form class={styles.form} onSubmit={event => event.preventDefault()}>
          <div class={styles.field}>
            <input
              placeholder="邮箱/手机号"
              aria-label="邮箱/手机号"
              inputMode="email"
              autocomplete="username"
              autocapitalize="off"
              defaultValue={state.account}
              onInput={event => (state.account = event.currentTarget.value)}
            />
            <SendCodeButton
              state={state.sendCode}
              onTap={() => {
                closeKeyboard()
                void state.requestCode()
              }}
            />
          </div>
          <div class={styles.field}>
            <LimitedField
              label="验证码"
              hint="验证码"
              inputMode="numeric"
              autocomplete="one-time-code"
              limit={6}
              dropsBlanks
              value={state.verifyCode}
              onChange={code => (state.verifyCode = code)}
            />
          </div>
          <button type="button" class={styles.support} onClick={() => void appNavigator.push('/support')}>
            没收到验证码？查看解决方法→
          </button>
          <GradientLoadingButton
            label="登录"
            isLoading={state.isContinuing}
            onTap={() => {
              closeKeyboard()
              void state.signInWithCode()
            }}
          />
        </form>
      </main>
      <footer class={styles.footer}>
        <Agreement hasAgreed={state.hasAgreed} toggle={() => (state.hasAgreed = !state.hasAgreed)} />
        <small>
          未注册的手机号或邮箱
          <br />
          验证后将自动创建账号
        </small>
      </footer>
    </Sheet>
    {state.isBusy && (
      <div class={styles.busy}>
        <div>
          <LoadingView color="var(--accent-bright)" dotSize={8} spacing={4} />
        </div>
      </div>
    )}
  </div>
))

/** As high as the window is without a keyboard, so that nothing moves when one opens. */
function Sheet({ children }: { children: ComponentChildren }) {
  const sheet = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const { style, parentElement: scroller } = sheet.current!
    const fit = () => {
      const isTyping = document.activeElement instanceof HTMLInputElement
      // A unit less, since the height is rounded and the page must not scroll by a fraction.
      if (!isTyping) style.minHeight = `${scroller!.clientHeight - 1}px`
    }
    const observer = new ResizeObserver(fit)
    observer.observe(scroller!)
    return () => observer.disconnect()
  }, [])
  return (
    <div class={styles.scroller}>
      <div ref={sheet} class={styles.sheet}>
        {children}
      </div>
    </div>
  )
}

const Agreement = ({ hasAgreed, toggle }: { hasAgreed: boolean; toggle: () => void }) => (
  <div class={styles.agreement}>
    <button role="checkbox" aria-checked={hasAgreed} aria-label="同意用户协议和隐私政策" onClick={toggle}>
      <span>{hasAgreed && <Glyph name="done" size={14} color="#fff" />}</span>
    </button>
    <p>
      我已阅读并同意
      <a href={configuration.userAgreementUrl} target="_blank" rel="noreferrer">
        用户协议
      </a>
      和
      <a href={configuration.privacyPolicyUrl} target="_blank" rel="noreferrer">
        隐私政策
      </a>
    </p>
  </div>
)
