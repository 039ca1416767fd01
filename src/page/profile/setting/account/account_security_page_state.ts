import { hearReturn, whenOnlineAgain } from '../../../../answers/when_online'
import { ServerSetting } from '../../../../manager/settings/server_setting'
import { PageState, state } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import type { BaseResponse } from '../../../../net/response/base_response'
import { isUnanswered } from '../../../../net/response/failure_code'
import { showErrorSnackBar } from '../../../../utils/message'
import { waitBriefly } from '../../../../utils/pause'

/** As the server has told it last: nothing of it is stored on the phone. */
let told = { needVerify: false }

async function askNeedVerify() {
  // Whoever asks or is told later replaces it, and this reply counts no more.
  const asked = (told = { ...told })
  const reply = await HttpApi.getAddFriendNeedVerify()
  if (reply.code === 0) asked.needVerify = reply.needVerify
  return reply
}

const needVerify = new ServerSetting<boolean>(
  { getValue: () => told.needVerify, setVal: isNeeded => (told = { needVerify: isNeeded }) },
  isNeeded => HttpApi.setAddFriendNeedVerify({ needVerify: isNeeded }),
  { runAnew: () => waitBriefly(askNeedVerify()) },
)

export class AccountSecurityPageState extends PageState {
  /** The bound phone number and e-mail address. */
  @state accessor bindings = ''
  readonly needVerify = needVerify
  /** On a weak network it may be long until others' losses have it asked again. */
  readonly #loadLater = whenOnlineAgain(() => this.mounted && this.#load())

  override initState() {
    // What it holds may be another user's.
    told = { needVerify: false }
    this.endWith(this.needVerify.watch(() => this.redraw()))
    // A change may have been taken whose reply was lost, also one that was made on a screen above.
    this.endWith(hearReturn(() => void this.#load()))
    void this.#load(({ msg }) => showErrorSnackBar(msg))
  }

  async #load(tell = (_failure: BaseResponse) => {}) {
    const replies = await Promise.all([this.#loadBindings(), this.#loadNeedVerify()])
    if (!this.mounted) return
    for (const reply of replies) if (reply.code !== 0) tell(reply)
    if (replies.some(isUnanswered)) this.#loadLater()
  }

  async #loadBindings() {
    const reply = await HttpApi.getUserLoginInfo()
    if (reply.code === 0) this.bindings = reply.phoneNumber + reply.email
    return reply
  }

  async #loadNeedVerify() {
    const reply = await askNeedVerify()
    this.redraw()
    return reply
  }
}
