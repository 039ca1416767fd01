import { silently } from '../../../answers/look_up'
import { EditAIStandInEvent, UpdateUserProfileEvent } from '../../../eventbus/events'
import { standInChanges } from '../../../manager/account/stand_in_changes'
import { LastSections } from '../../../manager/account/last_sections'
import { account } from '../../../model/account'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { User } from '../../../model/user'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import type { IsSetAIStandInSettingResponse } from '../../../net/response/stand_in_responses'
import { latestOnly } from '../../../utils/latest_only'
import { roomKnown } from '../../../utils/pause'
import { lightMode } from '../../../utils/system_bars'

export class UserCenterPageState extends PageState<ArgsOf<'/user_center'>> {
  readonly #last = LastSections.read()
  @state accessor user = new User()
  /** Whether the user has a stand-in, as far as is known. It is never deleted. */
  @state accessor hasStandIn = this.#last.hasStandIn
  @stateWith(standInChanges) accessor standIn = this.#last.settings
  /** Whether it's known how much room the stand-in's card takes. */
  @state accessor isPlaced = this.hasStandIn === false || this.standIn !== undefined

  override initState() {
    this.user = this.args.user
    this.listen(UpdateUserProfileEvent, () => (this.user = account.loginUser ?? this.user))
    // A creation may end after its questionnaire was left, while another tab is shown.
    this.listen(EditAIStandInEvent, () => {
      this.hasStandIn = true
      void this.#loadStandIn()
    })
    lightMode()
    void roomKnown(this.#loadStandIn()).then(() => (this.isPlaced = true))
  }

  /** The stand-in may have been made or changed on the screen above. */
  override didPopNext() {
    lightMode()
    void this.#loadStandIn()
  }

  readonly #loadStandIn = latestOnly(() => {
    const take = async ({ isSet }: IsSetAIStandInSettingResponse) => {
      this.hasStandIn ||= isSet
      if (!this.hasStandIn) return
      await this.learn(HttpApi.getStandInSetting, {}, ({ settings }) => (this.standIn = settings))
    }
    return this.learn(HttpApi.IsSetAIStandInSetting, {}, take, silently)
  })
}

/** The stand-in's name, then its answers to each question. */
export const standInRows = ({ name, keys, infos }: AIStandInSetting): [label: string, value: string][] => [
  ['姓名', name || '无'],
  ...keys.map((key): [string, string] => [key, infos.get(key)?.join('、') || '无']),
]
