// The screens on which a verification code allows a change of the account.
import { lookUp, silently } from '../../../../answers/look_up'
import { saveLoginUser } from '../../../../manager/account/login_user'
import { account } from '../../../../model/account'
import { appNavigator } from '../../../../navigation/navigator'
import { PageState, state } from '../../../../navigation/page_state'
import type { ArgsOf } from '../../../../navigation/route_types'
import { HttpApi } from '../../../../net/http_api'
import { isTokenInvalid } from '../../../../net/network'
import { BaseResponse } from '../../../../net/response/base_response'
import { FailureCode, isUnsure } from '../../../../net/response/failure_code'
import { showErrorSnackBar, showSnackBar } from '../../../../utils/message'
import { waitBriefly } from '../../../../utils/pause'
import { PreferenceData } from '../../../../utils/preferences'
import { blankless } from '../../../../utils/without_blanks'
import { confirmDialog } from '../../../../widget/dialogs/confirm_dialog'
import { leaveAccount } from '../../../../widget/leave_account'
import { SendCodeButtonState } from '../../../../widget/send_code_state'

/** What the account signs in with; "" where nothing is bound. */
interface LoginInfo {
  phoneNumber: string
  email: string
}

const nothingBound = new BaseResponse(-1, '账号未绑定手机号或邮箱')

export abstract class CodeFormState<Args = void> extends PageState<Args> {
  @state @blankless accessor code = ''
  readonly codeButton = new SendCodeButtonState()

  abstract requestCode(): Promise<void>
  abstract submit(): Promise<void>

  override dispose() {
    this.codeButton.reset()
  }
}

/** The user proves that the account is his, by a code that goes to what is bound to it. */
export abstract class IdentityCheckState extends CodeFormState {
  @state accessor loginInfo: LoginInfo | undefined

  protected abstract sendCode(info: LoginInfo): Promise<BaseResponse>
  protected abstract useCode(verifyCode: string): Promise<void>

  override initState() {
    const take = ({ phoneNumber, email }: LoginInfo) => (this.loginInfo = { phoneNumber, email })
    void this.learn(HttpApi.getUserLoginInfo, {}, take, silently)
  }

  /** For a tap, which asks anew if they aren't known yet. Gives the failure when no code can be sent. */
  protected async bindings(): Promise<LoginInfo | BaseResponse> {
    if (!this.loginInfo) {
      const reply = await HttpApi.getUserLoginInfo()
      if (reply.code !== 0) return reply
      this.loginInfo = { phoneNumber: reply.phoneNumber, email: reply.email }
    }
    return this.loginInfo.phoneNumber || this.loginInfo.email ? this.loginInfo : nothingBound
  }

  requestCode() {
    return this.codeButton.request(async () => {
      const info = await this.bindings()
      return info instanceof BaseResponse ? info : this.sendCode(info)
    })
  }

  async submit() {
    if (!this.code) return showErrorSnackBar('请填写验证码')
    await this.useCode(this.code)
  }
}

const firstSuccess = (replies: BaseResponse[]) => replies.find(({ code }) => code === 0) ?? replies[0]!

export class LogoutConfirmPageState extends IdentityCheckState {
  /** One goes to each binding. Either of them will do. */
  protected async sendCode({ email, phoneNumber }: LoginInfo) {
    return firstSuccess(
      await Promise.all([
        ...(email ? [HttpApi.sendLogoutEmail()] : []),
        ...(phoneNumber ? [HttpApi.sendLogoutVerifyCode()] : []),
      ]),
    )
  }

  protected async useCode(verifyCode: string) {
    const info = await appNavigator.showBusy(this.bindings())
    if (!this.isInFront) return
    if (info instanceof BaseResponse) return showErrorSnackBar(info.msg)
    const bound = info.email ? `确定注销邮箱为${info.email}` : `确定注销手机号为${info.phoneNumber}`
    await confirmDialog(`${bound}的账号吗，点击确定按钮后账号就真的注销了哦！`, {
      action: () => this.#deleteAccount(info, verifyCode),
    })
  }

  /** Gives whether the user has left the account, mostly since it is closed. */
  async #deleteAccount({ email, phoneNumber }: LoginInfo, verifyCode: string): Promise<boolean> {
    const { isPerhapsClosed } = PreferenceData
    const isSameAccount = account.watch()
    const replies: BaseResponse[] = []
    const deletes = async (request: typeof HttpApi.logoutUserAccount) => {
      const wasUnsure = isPerhapsClosed.getValue()
      // For whatever hears meanwhile that the sign-in has ended, if only at the next start.
      isPerhapsClosed.setVal(true)
      const reply = await request({ verifyCode })
      if (!isSameAccount()) return false
      replies.push(reply)
      isPerhapsClosed.setVal(wasUnsure || isUnsure(reply))
      // Another phone ends a sign-in, too, and then the messages are still wanted on this one.
      return reply.code === 0 || (wasUnsure && isTokenInvalid(reply))
    }
    const isClosed =
      (email && (await deletes(HttpApi.logoutUserEmailAccount))) ||
      // The code may be the one that went to the phone. Nobody is left to delete after a success, nor if the sign-in has ended.
      (phoneNumber &&
        isSameAccount() &&
        !replies.some(isTokenInvalid) &&
        (await deletes(HttpApi.logoutUserAccount)))
    if (isClosed) await leaveAccount({ isClosed })
    else if (isSameAccount() && isPerhapsClosed.getValue()) await leaveIfClosed()
    if (isSameAccount()) showErrorSnackBar(replies[0]!.msg)
    return !isSameAccount()
  }
}

/** For an account that was asked to close, without a reply. */
const leaveIfClosed = () =>
  lookUp(
    () => HttpApi.getUserLoginInfo(),
    async reply => {
      const isClosed = reply.code === FailureCode.AccountClosed || isTokenInvalid(reply)
      if (isClosed) await leaveAccount({ isClosed })
      else if (reply.code === 0) PreferenceData.isPerhapsClosed.reset()
    },
  )

export class ChangePhoneNumberVerifyPageState extends IdentityCheckState {
  protected sendCode() {
    return HttpApi.sendVerifyChangePhoneNumberCode()
  }

  protected async useCode(verifyCode: string) {
    const reply = await appNavigator.showBusy(HttpApi.verifyChangePhoneNumber({ verifyCode }))
    if (!this.isInFront) return
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    void appNavigator.push('/change_phone_number', { requestId: reply.requestId })
  }
}

export const phoneNumberLengths = { shortest: 10, longest: 11 }
export const changeCodeLength = 4

export class ChangePhoneNumberPageState extends CodeFormState<ArgsOf<'/change_phone_number'>> {
  @state @blankless accessor phoneNumber = ''
  /** A request whose reply was lost may have changed the number. */
  #isUnsure = false

  /** Tells the user when it isn't valid. */
  #checkPhoneNumber(): boolean {
    const { length } = this.phoneNumber
    const isValid = length >= phoneNumberLengths.shortest && length <= phoneNumberLengths.longest
    if (!isValid) showErrorSnackBar('请填写有效的手机号')
    return isValid
  }

  async requestCode() {
    if (!this.#checkPhoneNumber()) return
    const body = { requestId: this.args.requestId, phoneNumber: this.phoneNumber }
    await this.codeButton.request(() => HttpApi.sendChangePhoneNumberCode(body))
  }

  async submit() {
    if (!this.#checkPhoneNumber()) return
    if (this.code.length !== changeCodeLength) return showErrorSnackBar('请填写有效的验证码')
    await confirmDialog(
      `确定当前账号绑定的手机号修改为${this.phoneNumber}吗，点击确定按钮后账号就真的修改了哦！`,
      {
        action: () => this.#change(),
      },
    )
  }

  async #change(): Promise<boolean> {
    const isSameAccount = account.watch()
    const { phoneNumber } = this
    const reply = await HttpApi.changePhoneNumber({ phoneNumber, verifyCode: this.code })
    this.#isUnsure ||= isUnsure(reply)
    const holds = async () => {
      const info = await HttpApi.getUserLoginInfo()
      return info.code === 0 && info.phoneNumber === phoneNumber
    }
    const isChanged = reply.code === 0 || (this.#isUnsure && (await waitBriefly(holds())))
    if (!isSameAccount()) return true
    if (!isChanged) {
      showErrorSnackBar(reply.msg)
      return false
    }
    if (reply.code === 0) saveLoginUser(reply.user)
    if (this.mounted) {
      appNavigator.popUntil('/setting')
      // Where the settings don't lie below, this screen at least has done its work.
      this.pop()
    }
    showSnackBar('手机号修改成功')
    return true
  }
}
