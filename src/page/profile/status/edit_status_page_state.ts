import { StatusCache } from '../../../cache/people/status_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { UpdateUserStatusEvent } from '../../../eventbus/events'
import { deleteCachedCopy } from '../../../manager/files/source_url'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { account } from '../../../model/account'
import type { Audio } from '../../../model/audio'
import { AudioType, OSSPutType } from '../../../model/enum/enums'
import type { Voice, VoiceFields } from '../../../model/voice'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { HttpErrorResponse, Network } from '../../../net/network'
import { FailureCode } from '../../../net/response/failure_code'
import { showErrorSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { SpeechDraft } from '../../../widget/chat/speech_draft'
import { showLoadingDialog } from '../../../widget/dialogs/loading_dialog'

const failureText = '编辑状态失败'

/** A new status of the signed-in user: a condition, and one voice at most. */
export class EditStatusPageState extends PageState {
  /** Empty while none is chosen. */
  @state accessor condition = ''
  @state accessor audio: Audio | undefined = undefined
  isBusy = false
  readonly speech = new SpeechDraft()
  /** The ids of earlier voices stay: `audioType` alone tells the server which counts. */
  #voiceFields: VoiceFields = { audioType: AudioType.UnKnown }

  override dispose() {
    AudioPlayerManager.stop()
    if (this.audio) void deleteCachedCopy(this.audio.audioPath)
  }

  setVoice({ fields, audio }: Voice) {
    this.#voiceFields = { ...this.#voiceFields, ...fields }
    this.audio = audio
  }

  removeVoice() {
    const noVoice = { audioType: AudioType.UnKnown, modelId: '', modelType: 0, speakerId: '' }
    this.#voiceFields = { ...this.#voiceFields, ...noVoice }
    this.audio = undefined
    AudioPlayerManager.stop()
  }

  async submit() {
    AudioPlayerManager.stop()
    await runBusy(this, 'isBusy', () => this.#check(), failureText)
  }

  async #check() {
    if (!this.condition) return showErrorSnackBar('请添加状态')
    if (!Network.isNetworkAvailable()) return showErrorSnackBar(HttpErrorResponse.network.msg)
    await this.#send().finally(showLoadingDialog('正在发送'))
  }

  /** Goes on when the user leaves meanwhile: the server may have the status by then. */
  async #send() {
    const isCurrent = account.watch()
    const body = { condition: this.condition, ...this.#voiceFields }
    const grant = await HttpApi.getPublishPermission({ ossPutTypes: [OSSPutType.UserStatusWithAudio] })
    if (!isCurrent()) return
    if (grant.code !== 0) return showErrorSnackBar(failureText)
    const reply = await HttpApi.setAIStatus({ ...body, requestId: grant.requestId })
    const isMade = reply.code === FailureCode.GrantUsed
    const status = reply.code === 0 ? reply.status : isMade ? await this.#presentStatus() : undefined
    if (!isCurrent()) return
    if (status) {
      await StatusCache.insertOrUpdateStatus([status])
      eventBus.fire(new UpdateUserStatusEvent([account.loginUserId]))
      this.pop()
    } else if (this.mounted) showErrorSnackBar(reply.msg)
  }

  async #presentStatus() {
    const reply = await HttpApi.getUserProfile({ friendId: account.loginUserId })
    return reply.code === 0 ? reply.status : undefined
  }
}
