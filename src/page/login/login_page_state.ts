import { chooseAccount } from '../../channel/accounts'
import { phone } from '../../channel/phone'
import { ThirdPartLoginResultEvent } from '../../eventbus/events'
import { InitManager, toNextPageRouteName } from '../../manager/account/init_manager'
import { mqttClient } from '../../manager/messages/push_client'
import { signIn, signOut } from '../../manager/account/sign_in'
import type { ThirdPartLoginResult } from '../../model/job_result'
import { nowInSeconds } from '../../model/time'
import type { User } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { HttpErrorResponse, Network } from '../../net/network'
import { listenToLifecycle } from '../../utils/lifecycle'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { pause } from '../../utils/pause'
import { PreferenceData } from '../../utils/preferences'
import { runBusy } from '../../utils/run_busy'
import { lightMode } from '../../utils/system_bars'
import { blankless } from '../../utils/without_blanks'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { SendCodeButtonState } from '../../widget/send_code_state'

/** How long the result of a foreign account may take to be pushed. */
const longestResult = 60_000
/** In seconds: an older code counts no more. */
const longestCode = 600
/** Browsers open the window for another account only within seconds after the tap. */
const longestIdentity = 3000

export class LoginPageState extends PageState {
  /** An e-mail address or a phone number. */
  @blankless accessor account = ''
  @state @blankless accessor verifyCode = ''
  readonly sendCode = new SendCodeButtonState()
  @state accessor hasAgreed = false
  @state accessor isContinuing = false
  /** While the user signs in by an account with somebody else. */
  @state accessor isBusy = false
  #isChoosing = false
  /** The address or number that was signed in last. */
  #signedIn = ''
  #resultTimer: ReturnType<typeof setTimeout> | undefined

  override initState() {
    lightMode()
    this.#goOnWaiting()
    this.listen(ThirdPartLoginResultEvent, ({ result }) => void this.finishThirdPartLogin(result))
    // Listening tells the present state at once, which connects: the old connection ends before that.
    mqttClient.disconnect(true)
    this.endWith(phone().connectivity.listen(isOnline => isOnline && mqttClient.checkConnect()))
    // The user comes back from the page of another account just when its result is pushed.
    this.endWith(listenToLifecycle(lifecycle => lifecycle === 'resumed' && this.#comeBack()))
  }

  override dispose() {
    this.sendCode.reset()
    clearTimeout(this.#resultTimer)
  }

  /** Fetching the code from the mail app may have cost this page its place in memory. */
  #goOnWaiting() {
    if (nowInSeconds() - PreferenceData.codeSentAt.getValue() > longestCode) return
    this.account = PreferenceData.codeSentTo.getValue()
    this.hasAgreed = this.account !== ''
  }

  #comeBack() {
    mqttClient.checkConnect()
    // The other window may have been left open. A choice that is made there later still counts.
    if (this.#isChoosing) this.isBusy = false
  }

  async requestCode() {
    if (!this.#checkAgreement() || !this.#checkAccount()) return
    const { account } = this
    PreferenceData.codeSentTo.setVal(account)
    PreferenceData.codeSentAt.setVal(nowInSeconds())
    await this.sendCode.request(() =>
      isEmailValid(account)
        ? HttpApi.sendLoginEmail({ email: account })
        : HttpApi.sendLoginVerifyCode({ phoneNumber: account }),
    )
  }

  async signInWithCode() {
    if (!this.#checkAgreement() || !this.#checkAccount()) return
    const { account, verifyCode } = this
    const isEmail = isEmailValid(account)
    await runBusy(
      this,
      'isContinuing',
      async () => {
        // He is in already: only the next screen couldn't be fetched, and the code has been used.
        if (PreferenceData.isLogin() && account === this.#signedIn) return this.#goOn({ autoLogin: false })
        if (PreferenceData.isLogin()) await signOut()
        await InitManager.initDeviceInfo()
        const reply = isEmail
          ? await HttpApi.emailLogin({ email: account, verifyCode })
          : await HttpApi.login({ phoneNumber: account, verifyCode })
        if (reply.code !== 0) return showErrorSnackBar(reply.msg)
        this.sendCode.reset()
        if (!reply.registered) return showErrorSnackBar('该账号尚未注册')
        this.#signedIn = account
        PreferenceData.codeSentTo.reset()
        await this.#enter(reply.token, reply.user, { autoLogin: !isEmail })
      },
      '登录失败，请重试',
    )
  }

  /** Nothing leads here yet: the server gives invitation codes only to people with an account. */
  async showInvitation() {
    if (!this.#checkAgreement()) return
    const { InvitationDialog } = await import('../invitation/invitation_dialog')
    void appNavigator.show(InvitationDialog, undefined, routeKinds.overlay)
  }

  /** The account is chosen in another window. Its result is pushed to the temporary user that this page is signed in as. */
  async signInWithAccount(provider: 'google' | 'apple') {
    if (!this.#checkAgreement() || this.isBusy) return
    if (!Network.isNetworkAvailable()) return showErrorSnackBar(HttpErrorResponse.network.msg)
    this.isBusy = true
    try {
      if (await this.#requestThirdPartLogin(provider)) {
        const giveUp = () => this.#endThirdPartLogin('登录超时，请重试')
        // The result may have come before the reply.
        if (this.isBusy) this.#resultTimer = setTimeout(giveUp, longestResult)
        return
      }
    } catch (error) {
      showToast(error instanceof Error ? error.message : String(error))
    }
    this.isBusy = false
  }

  async finishThirdPartLogin({ error, user, token }: ThirdPartLoginResult) {
    if (error || !user) return this.#endThirdPartLogin(error || '登录失败，请重试')
    try {
      await this.#enter(token, user, { autoLogin: false })
      this.#endThirdPartLogin()
    } catch (failure) {
      this.#endThirdPartLogin('登录失败，请重试')
      throw failure
    }
  }

  /** Gives whether a result will come. */
  async #requestThirdPartLogin(provider: 'google' | 'apple'): Promise<boolean> {
    if (!(await hasTemporaryIdentity())) {
      mqttClient.checkConnect()
      showToast('暂时连接不上服务器，请稍后重试')
      return false
    }
    this.#isChoosing = true
    const choice = await chooseAccount(provider).finally(() => (this.#isChoosing = false))
    if (!this.mounted) return false
    const { email, fullName, accessToken, identityToken } = choice
    if (!identityToken) {
      // Google's own window has said it already.
      if (provider === 'apple') showToast('已取消登录')
      return false
    }
    this.isBusy = true
    const { code, msg } = await (provider === 'google'
      ? HttpApi.googleLogin({ accessToken, identityToken })
      : HttpApi.appleLogin({ email, fullName, identityToken }))
    if (code !== 0) showToast(msg)
    return code === 0
  }

  #endThirdPartLogin(text?: string) {
    clearTimeout(this.#resultTimer)
    this.isBusy = false
    if (text) showToast(text)
  }

  async #enter(token: string, user: User, options: { autoLogin: boolean }) {
    await signIn(token, user)
    await this.#goOn(options)
  }

  async #goOn(options: { autoLogin: boolean }) {
    const next = await toNextPageRouteName(options)
    if (this.mounted) void appNavigator.pushAlone(next)
  }

  #checkAgreement(): boolean {
    if (!this.hasAgreed) showErrorSnackBar('请阅读并同意用户协议和隐私政策')
    return this.hasAgreed
  }

  #checkAccount(): boolean {
    const isValid = isEmailValid(this.account) || isPhoneNumberValid(this.account)
    if (!isValid) showErrorSnackBar('请填写有效的手机号或邮箱')
    return isValid
  }
}

/** Without one the result would have no address. It is on its way when the page has only just opened. */
async function hasTemporaryIdentity(): Promise<boolean> {
  const start = Date.now()
  while (!PreferenceData.getTempUserId() && Date.now() - start < longestIdentity) await pause(50)
  return PreferenceData.getTempUserId() !== ''
}

const isEmailValid = (account: string) => account.includes('@') && account.endsWith('.com')

const isPhoneNumberValid = (account: string) => /^[^@]{10,11}$/u.test(account)
