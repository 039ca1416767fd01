import { PageState, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { showErrorSnackBar } from '../../../../utils/message'
import { ServerSetting } from '../server_setting'

export class AccountSecurityPageState extends PageState {
  /** The bound phone number and e-mail address. */
  @state accessor bindings = ''
  /** Known from the first reading or from an accepted change; nothing of it is stored on the phone. */
  #confirmed: boolean | undefined
  readonly needVerify = new ServerSetting<boolean>(
    { getValue: () => this.#confirmed ?? false, setVal: value => (this.#confirmed = value) },
    needVerify => HttpApi.setAddFriendNeedVerify({ needVerify }),
    { syncAnew: () => this.#loadNeedVerify(true) },
  )

  override initState() {
    this.endWith(this.needVerify.watch(() => this.redraw()))
    void this.#loadBindings()
    void this.#loadNeedVerify()
  }

  async #loadBindings() {
    const reply = await HttpApi.getUserLoginInfo()
    if (reply.code === 0) this.bindings = reply.phoneNumber + reply.email
    else if (this.mounted) showErrorSnackBar(reply.msg)
  }

  async #loadNeedVerify(isAnew = false) {
    const reply = await HttpApi.getAddFriendNeedVerify()
    // A change that was accepted meanwhile is newer than the first reading.
    if (reply.code === 0) this.#confirmed = (isAnew ? undefined : this.#confirmed) ?? reply.needVerify
    else if (this.mounted) showErrorSnackBar(reply.msg)
    this.redraw()
  }
}
