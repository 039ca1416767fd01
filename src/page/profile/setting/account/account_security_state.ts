import { hearReturn } from '../../../../answers/when_online'
import { ServerSetting } from '../../../../manager/settings/server_setting'
import { PageState, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import type { BaseResponse } from '../../../../net/response/base_response'
import { showErrorSnackBar } from '../../../../utils/message'

export class AccountSecurityPageState extends PageState {
  /** The bound phone number and e-mail address. */
  @state accessor bindings = ''
  /** As the server has told it last; nothing of it is stored on the phone. */
  #isVerified = false
  /** How many changes of that the server has taken. */
  #changes = 0
  readonly needVerify = new ServerSetting<boolean>(
    { getValue: () => this.#isVerified, setVal: value => (this.#isVerified = value) },
    needVerify => HttpApi.setAddFriendNeedVerify({ needVerify }),
    { noteChange: () => this.#changes++, syncAnew: () => this.#loadNeedVerify() },
  )

  override initState() {
    this.endWith(this.needVerify.watch(() => this.redraw()))
    // A change may have been taken whose reply was lost, also one that was made on a screen above.
    this.endWith(hearReturn(() => void this.#load()))
    void this.#load(({ msg }) => showErrorSnackBar(msg))
  }

  async #load(tell = (_failure: BaseResponse) => {}) {
    const replies = await Promise.all([this.#loadBindings(), this.#loadNeedVerify()])
    if (this.mounted) for (const reply of replies) if (reply.code !== 0) tell(reply)
  }

  async #loadBindings() {
    const reply = await HttpApi.getUserLoginInfo()
    if (reply.code === 0) this.bindings = reply.phoneNumber + reply.email
    return reply
  }

  async #loadNeedVerify() {
    const changes = this.#changes
    const reply = await HttpApi.getAddFriendNeedVerify()
    // A change that was taken meanwhile is newer.
    if (reply.code === 0 && changes === this.#changes) this.#isVerified = reply.needVerify
    this.redraw()
    return reply
  }
}
