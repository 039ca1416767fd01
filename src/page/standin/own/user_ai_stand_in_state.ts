import { eventBus } from '../../../eventbus/event_bus'
import {
  EditAIStandInEvent,
  ResetAIStandInSettingDescAudioResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../../eventbus/events'
import { ResultWait } from '../../../manager/result_wait'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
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
  @state accessor settings: AIStandInSetting | undefined = undefined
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
      if (result?.descAudio) this.#take(Object.assign(this.settings!, { descAudio: result.descAudio }))
    })
  }

  resetAIStandInSettingNameAndDesc() {
    return runBusy(this, 'isResettingNameAndDesc', async () => {
      const result = await generate(this.#nameAndDesc, () => HttpApi.resetAIStandInSettingNameAndDesc())
      this.#take(result?.settings)
    })
  }

  async editImages() {
    this.#take(await appNavigator.push('/ai_stand_in_setting_images'))
  }

  async editCategory(settingKey: string) {
    this.#take(await appNavigator.push('/ai_stand_in_single_settings', { settingKey }))
  }

  async editName() {
    this.#take(await appNavigator.push('/editAIStandInSettingName', { name: this.settings!.name }))
  }

  async editDesc() {
    const { settingDesc } = this.settings!
    this.#take(await appNavigator.push('/editAIStandInSettingDesc', { settingDesc }))
  }

  async editDescAudio() {
    this.#take(await appNavigator.push('/editAIStandInSettingAudioDesc', { settings: this.settings! }))
  }

  #take(settings: AIStandInSetting | undefined) {
    if (!settings) return
    this.settings = settings
    // The conversation list shows its name and what it says first.
    eventBus.fire(new EditAIStandInEvent())
  }
}
