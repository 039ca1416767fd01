import { learn } from '../../../answers/look_up'
import { ResultWait } from '../../../answers/result_wait'
import {
  ResetAIStandInSettingDescAudioResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../../eventbus/events'
import { renewOpeningLine, standInChanges } from '../../../manager/account/stand_in_changes'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { askForReviewIn } from '../../../utils/ask_for_review'
import { runBusy } from '../../../utils/run_busy'
import { resultOf } from '../job_outcome'

/** In milliseconds. */
const reviewDelay = 10_000

export class UserAIStandInPageState extends PageState {
  @stateWith(standInChanges) accessor settings: AIStandInSetting | undefined = undefined
  @state accessor isResettingDescAudio = false
  @state accessor isResettingNameAndDesc = false
  readonly #descAudio = new ResultWait(this, ResetAIStandInSettingDescAudioResultEvent)
  readonly #nameAndDesc = new ResultWait(this, SetAIStandInSettingsResultEvent)

  override initState() {
    void this.getAIStandInSettings()
  }

  getAIStandInSettings() {
    const ask = async () => {
      const reply = await HttpApi.getAIStandInSettingDetail()
      // Also when the screen has been left by then.
      if (reply.code === 0) askForReviewIn(reviewDelay)
      return reply
    }
    return learn(
      () => this.mounted,
      ask,
      ({ settings }) => (this.settings = settings),
    )
  }

  /** As the next one, it only shows that the server is at work: what comes of it is heard wherever the user is. */
  resetAIStandInSettingsDescAudio() {
    const request = () => renewOpeningLine(this.settings!.id)
    return runBusy(this, 'isResettingDescAudio', async () => resultOf(await this.#descAudio.run({ request })))
  }

  resetAIStandInSettingNameAndDesc() {
    const request = () => HttpApi.resetAIStandInSettingNameAndDesc()
    return runBusy(this, 'isResettingNameAndDesc', async () =>
      resultOf(await this.#nameAndDesc.run({ request })),
    )
  }

  editImages() {
    return appNavigator.push('/ai_stand_in_setting_images')
  }

  editCategory(settingKey: string) {
    return appNavigator.push('/ai_stand_in_single_settings', { settingKey })
  }

  editName() {
    const { id, name } = this.settings!
    return appNavigator.push('/editAIStandInSettingName', { id, name })
  }

  editDesc() {
    const { id, settingDesc } = this.settings!
    return appNavigator.push('/editAIStandInSettingDesc', { id, settingDesc })
  }

  editDescAudio() {
    return appNavigator.push('/editAIStandInSettingAudioDesc', { settings: this.settings! })
  }
}
