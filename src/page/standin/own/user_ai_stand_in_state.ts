import {
  ResetAIStandInSettingDescAudioResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../../eventbus/events'
import { ResultWait } from '../../../manager/result_wait'
import { noteStandIn, standInChanges } from '../../../manager/stand_in_changes'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import type { RequestIdResponse } from '../../../net/response/shared_responses'
import { showToast } from '../../../utils/message'
import { PreferenceData } from '../../../utils/preferences'
import { runBusy } from '../../../utils/run_busy'
import { resultOf } from '../job_outcome'

/** In milliseconds. */
const reviewDelay = 10_000

/** Waits for a generation. Any result of its kind ends the wait, but only its own is given. */
async function generate<Result extends { requestId: string; error: string }>(
  wait: ResultWait<Result>,
  start: () => Promise<Reply<RequestIdResponse>>,
): Promise<Result | undefined> {
  let requestId = ''
  const request = async () => {
    const reply = await start()
    if (reply.code === 0) ({ requestId } = reply)
    return reply
  }
  const result = resultOf(await wait.run({ request }))
  return result?.requestId === requestId ? result : undefined
}

export class UserAIStandInPageState extends PageState {
  @stateWith(standInChanges) accessor settings: AIStandInSetting | undefined = undefined
  @state accessor isResettingDescAudio = false
  @state accessor isResettingNameAndDesc = false
  readonly #descAudio = new ResultWait(this, ResetAIStandInSettingDescAudioResultEvent)
  readonly #nameAndDesc = new ResultWait(this, SetAIStandInSettingsResultEvent)

  override initState() {
    void this.getAIStandInSettings()
  }

  async getAIStandInSettings() {
    const reply = await HttpApi.getAIStandInSettingDetail()
    if (reply.code !== 0) return showToast(reply.msg)
    this.settings = reply.settings
    // Also when the screen has been left by then.
    PreferenceData.askForReviewIn(reviewDelay)
  }

  resetAIStandInSettingsDescAudio() {
    return runBusy(this, 'isResettingDescAudio', async () => {
      const result = await generate(this.#descAudio, () => HttpApi.resetStandInSettingDescAudio())
      if (result?.descAudio) noteStandIn(this.settings!.id, { descAudio: result.descAudio })
    })
  }

  resetAIStandInSettingNameAndDesc() {
    return runBusy(this, 'isResettingNameAndDesc', async () => {
      const result = await generate(this.#nameAndDesc, () => HttpApi.resetAIStandInSettingNameAndDesc())
      if (!result?.settings) return
      const { name, settingDesc } = result.settings
      noteStandIn(this.settings!.id, { name, settingDesc })
    })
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
