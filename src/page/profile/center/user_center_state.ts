import { latestOnly } from '../../../cache/latest_only'
import { EditAIStandInEvent, UpdateUserProfileEvent } from '../../../eventbus/events'
import { standInChanges } from '../../../manager/stand_in_changes'
import { account } from '../../../model/account'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { User } from '../../../model/user'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { showToast } from '../../../utils/message'
import { lightMode } from '../../../utils/system_bars'

export class UserCenterPageState extends PageState<ArgsOf<'/user_center'>> {
  @state accessor user = new User()
  /** Whether the user has a stand-in. Until the server has answered there may be one; it is never deleted. */
  @state accessor hasStandIn: boolean | undefined = undefined
  @stateWith(standInChanges) accessor standIn: AIStandInSetting | undefined = undefined

  override initState() {
    this.user = this.args.user
    this.listen(UpdateUserProfileEvent, () => (this.user = account.loginUser ?? this.user))
    // A creation may end after its questionnaire was left, while another tab is shown.
    this.listen(EditAIStandInEvent, () => {
      this.hasStandIn = true
      void this.#loadStandIn()
    })
    this.#appear()
  }

  /** The stand-in may have been made or changed on the screen above. */
  override didPopNext() {
    this.#appear()
  }

  #appear() {
    lightMode()
    void this.#loadStandIn()
  }

  readonly #loadStandIn = latestOnly(async () => {
    const exists = await HttpApi.IsSetAIStandInSetting()
    if (exists.code !== 0 || !this.mounted) return
    this.hasStandIn ||= exists.isSet
    if (!this.hasStandIn) return
    const reply = await HttpApi.getStandInSetting()
    if (!this.mounted) return
    if (reply.code === 0) this.standIn = reply.settings
    else showToast(reply.msg)
  })
}

/** The stand-in's name, then its answers to each question. */
export const standInRows = ({ name, keys, infos }: AIStandInSetting): [label: string, value: string][] => [
  ['姓名', name || '无'],
  ...keys.map((key): [string, string] => [key, infos.get(key)?.join('、') || '无']),
]
