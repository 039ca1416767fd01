import { eventBus } from '../../../eventbus/event_bus'
import {
  AISpeakerAvailableResultEvent,
  AISpeakerSelectorDataRefreshEvent,
  EditAISpeakerEvent,
  StickerSelectEvent,
  UpdateAISpeakerEvent,
} from '../../../eventbus/events'
import {
  addressOf,
  PrefsAISpeakerSetting,
  speakerChanges,
} from '../../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../../model/ai_speaker'
import { AISpeakerState } from '../../../model/enum/ai_speaker_state'
import { AISpeakerType, OSSPutType } from '../../../model/enum/enums'
import { AISpeakerTrainJobState } from '../../../model/enum/named_enums'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { FailureCode, isUnsure } from '../../../net/response/failure_code'
import type { AISpeakerResponse } from '../../../net/response/speaker_responses'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { cropFromAlbum, pickRoundPicture, setPicture } from '../../../widget/pictures/square_pictures'
import { showSpeakerMenu } from '../../../widget/speaker/speaker_actions'
import { trainingStates } from './training_states'

const stateByFailure: Partial<Record<number, AISpeakerState>> = {
  [FailureCode.Offline]: AISpeakerState.Network,
  [FailureCode.AccountFrozen]: AISpeakerState.UserFrozen,
  [FailureCode.AccountClosed]: AISpeakerState.UserLogout,
  [FailureCode.SpeakerDeleted]: AISpeakerState.Deleted,
  [FailureCode.SpeakerForbidden]: AISpeakerState.NoPermission,
  [FailureCode.SpeakerRemoved]: AISpeakerState.Deleted,
}

export class AISpeakerDetailPageState extends PageState<ArgsOf<'/ai_speaker_detail'>> {
  @state accessor loadState = AISpeakerState.Loading
  @stateWith(speakerChanges) accessor speaker: AISpeaker | undefined = undefined
  /** The training is being started again. */
  @state accessor isBusy = false
  isSwitching = false
  isUploading = false

  override initState() {
    this.listen(AISpeakerSelectorDataRefreshEvent, () => void this.loadAISpeaker())
    this.listen(AISpeakerAvailableResultEvent, () => void this.loadAISpeaker())
    this.listen(StickerSelectEvent, ({ selectPath }) => void this.toCropPhotoPage(selectPath))
    void this.loadAISpeaker()
  }

  loadAISpeaker() {
    const take = ({ speaker }: AISpeakerResponse) => {
      this.speaker = speaker
      this.loadState = AISpeakerState.Visible
      eventBus.fire(new EditAISpeakerEvent())
    }
    return this.learn(HttpApi.getSpeaker, this.args, take, ({ code }) => {
      this.loadState = stateByFailure[code] ?? AISpeakerState.UnKnow
    })
  }

  async switchAISpeakers(speaker: AISpeaker) {
    if (speaker.speakerId === PrefsAISpeakerSetting.currentSpeaker?.speakerId) return
    await runBusy(this, 'isSwitching', () => PrefsAISpeakerSetting.switchAISpeaker(speaker))
  }

  /** A tap on the state of a voice that can't speak yet. */
  async followTraining(speaker: AISpeaker) {
    if (speaker.modelType === AISpeakerType.Official) return showToast(`官方机器人${speaker.name}暂时不可用`)
    if (speaker.trainState === AISpeakerTrainJobState.WaitingAudios)
      return appNavigator.push('/upload_ai_speaker_audio', { speaker })
    const { tip, restarts } = trainingStates[speaker.trainState] ?? {}
    if (!tip) return
    const hasClosed = await appNavigator.pushUntilClosed('/tipDialog', {
      imagePath: 'images/ic_create.png',
      description: tip(speaker),
      buttonText: restarts ? '重新生成' : '知道啦',
    })
    // The tip also ends when the whole stack is cleared.
    if (hasClosed && restarts && this.mounted) await this.restartGenSpeaker(speaker)
  }

  async restartGenSpeaker(speaker: AISpeaker) {
    await runBusy(this, 'isBusy', async () => {
      const reply = await HttpApi.restartGenSpeaker(addressOf(speaker))
      if (reply.code === 0) return void this.loadAISpeaker()
      if (isUnsure(reply)) await this.loadAISpeaker()
      if (trainingStates[this.speaker!.trainState]?.restarts) showErrorSnackBar(reply.msg)
    })
  }

  addAIActor(speaker: AISpeaker) {
    if (speaker.isAvailable) void appNavigator.push('/add_ai_actor', { speaker })
    else showToast('请先上传语音并生成AI语音机器人后，再使用当前音色创建AI角色～', { seconds: 10 })
  }

  async editPermission(speaker: AISpeaker) {
    const edited = await appNavigator.push('/editAISpeakerPermission', { speaker })
    if (edited) this.speaker = edited
  }

  showBottomMenu(speaker: AISpeaker) {
    return showSpeakerMenu(speaker, {
      onRenamed: renamed => (this.speaker = renamed),
      onDeleted: () => this.pop(),
      changeAvatar: () => this.selectPhoto(),
    })
  }

  async selectPhoto() {
    await this.updateAISpeakerAvatar(await pickRoundPicture(this))
  }

  async toCropPhotoPage(path: string) {
    await this.updateAISpeakerAvatar(await cropFromAlbum(this, path, '/cropPhoto'))
  }

  async updateAISpeakerAvatar(bytes: Uint8Array | undefined) {
    if (!bytes) return
    const reply = await setPicture(this, bytes, {
      type: OSSPutType.AISpeakerAvatar,
      name: '头像',
      set: async ({ key, requestId }) => {
        const reply = await HttpApi.updateSpeakerAvatar({ avatar: key, requestId, ...this.args })
        return reply.code === FailureCode.GrantUsed ? HttpApi.getSpeaker(this.args) : reply
      },
    })
    if (!reply) return
    this.speaker = reply.speaker
    eventBus.fire(new EditAISpeakerEvent())
    eventBus.fire(new UpdateAISpeakerEvent(this.speaker))
  }
}
