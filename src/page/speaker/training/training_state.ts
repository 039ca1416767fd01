import { lookUp, silently } from '../../../answers/look_up'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AISpeakerSelectorDataRefreshEvent,
  AudioEvent,
  OnSelectLocalAudioEvent,
} from '../../../eventbus/events'
import { deleteCachedCopy } from '../../../manager/files/source_url'
import { addressOf } from '../../../manager/settings/prefs_ai_speaker_setting'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import type { AISpeaker, AudioResource } from '../../../model/ai_speaker'
import type { Audio } from '../../../model/audio'
import { AISpeakerTrainJobState, type Language, toLanguage } from '../../../model/enum/named_enums'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { isUnsure } from '../../../net/response/failure_code'
import type {
  AISpeakerResponse,
  GetWaitingAudiosAISpeakerResponse,
} from '../../../net/response/speaker_responses'
import { DeviceInfo } from '../../../utils/device_info'
import { DirectoryInfo } from '../../../utils/directory_info'
import { showErrorSnackBar, showSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { Turns } from '../../../utils/turns'
import { confirmDialog } from '../../../widget/dialogs/confirm_dialog'
import { checkShowPermissionDialog } from '../../../widget/permissions'
import { checklistOf, clipsOf, type Requirements } from './checklist'
import { type ChecklistTexts, showChecklist } from './checklist_dialog'
import { chooseLanguage, languageNames } from './language_sheet'

/** What tells the two ways of training apart. */
export interface TrainingRules {
  needs: Requirements
  texts: ChecklistTexts
  /** Of a recording, in microseconds. */
  maxDuration: number
  languages: Language[]
  languageTip: string
  start: typeof HttpApi.startGenSpeaker
}

/** Collects the clips from which a personal voice is made, a sentence at a time. All of it lives on the server. */
export abstract class TrainingState extends PageState<{ speaker: AISpeaker }> {
  abstract readonly rules: TrainingRules
  /** Where recordings and imported files are put as bare samples. */
  readonly pcmPath = `${DirectoryInfo.speakerTrainPath}/pcm`

  @state accessor speaker: AISpeaker | undefined = undefined
  /** Of the sentence on screen. */
  @state accessor index = 0
  @state accessor isEditContent = false
  /** What stands in the correction field. */
  @state accessor content = ''
  @state accessor isEditing = false
  @state accessor isStarting = false
  #mostSentences = 0
  readonly #edits = new Turns()

  override initState() {
    this.listen(AudioEvent, ({ data }) => {
      if (!('selectedAudioUrl' in data)) return
      const path = data.selectedAudioUrl
      if (path && typeof path === 'string') eventBus.fire(new OnSelectLocalAudioEvent(path))
      else showToast('选择文件出现错误')
    })
    this.listen(OnSelectLocalAudioEvent, ({ audioPath }) => this.#importFile(audioPath))
    void this.loadAISpeaker()
  }

  override dispose() {
    AudioPlayerManager.stop()
  }

  get sentence(): AudioResource | undefined {
    return this.speaker?.audioResourceList[this.index]
  }

  get clip(): Audio | undefined {
    return this.sentence?.audio
  }

  get language(): Language {
    return toLanguage(this.speaker?.language ?? '')
  }

  protected get address() {
    return addressOf(this.args.speaker)
  }

  loadAISpeaker() {
    const take = ({ speaker, maxUploadAudioCount }: GetWaitingAudiosAISpeakerResponse) => {
      this.speaker = speaker
      this.#mostSentences = maxUploadAudioCount
      // It is also loaded after a trial, during which a text may be corrected.
      if (!this.isEditContent) this.updateAsrContent()
    }
    return this.learn(HttpApi.getWaitingAudiosSpeaker, this.address, take, silently)
  }

  /** Fills the correction field from the clip. */
  updateAsrContent({ isEditContent = false } = {}) {
    this.isEditContent = isEditContent
    this.content = this.clip?.text ?? ''
  }

  async uploadLocalAudio() {
    const isGranted = await checkShowPermissionDialog(DeviceInfo.androidStoragePermission('audio'))
    if (isGranted && this.isInFront) await appNavigator.push('/androidLocalAudioList')
  }

  /** Gives a recognised clip to the sentence that it was spoken for, unless the language has been changed since. */
  async editSpkResSpeaker(asrRequestId: string, sentence = this.sentence) {
    const text = sentence?.text ?? ''
    if (!this.speaker?.audioResourceList.some(other => other.text === text)) return
    await this.#editClip(sentence, () => HttpApi.editSpeakerResAudio({ ...this.address, text, asrRequestId }))
  }

  async editSpkResSpeakerContent(editContent: string) {
    if (this.isEditing) return
    const text = this.sentence?.text.trim() ?? ''
    await this.#editClip(this.sentence, () =>
      HttpApi.editSpeakerResAudioContent({ ...this.address, text, editContent }),
    )
  }

  async switchLanguage() {
    const language = await chooseLanguage(this.rules.languages, this.rules.languageTip)
    if (!language) return
    if (language === this.language) return showToast('语言没有变化')
    const question = `切换克隆语言后，已经上传的语音都会被清除，确定切换克隆语音为${languageNames[language]}吗？`
    if (await confirmDialog(question)) await this.updateSpeakerTrainTextsLanguage(language)
  }

  async updateSpeakerTrainTextsLanguage(language: Language) {
    const request = HttpApi.updateSpeakerTrainTextsLanguage({ ...this.address, language })
    const reply = await appNavigator.showBusy(request)
    if (reply.code !== 0) {
      showErrorSnackBar(reply.msg)
      if (!isUnsure(reply)) return
      // The sentences may be others and fewer by now, and the server takes no clip for those on screen.
      this.index = 0
      this.updateAsrContent()
      return this.loadAISpeaker()
    }
    showSnackBar(`克隆语言切换为${languageNames[language]}`, { iconData: 'done' })
    for (const clip of clipsOf(this.speaker!)) await deleteCachedCopy(clip.audioPath)
    this.index = 0
    this.speaker = reply.speaker
    // With its clip the field has gone, and nothing else could end a correction.
    this.updateAsrContent()
  }

  /** Leads through the checklist to the start. */
  async check() {
    const { needs, texts } = this.rules
    const choice = await showChecklist(checklistOf(this.speaker!, needs, this.#mostSentences), texts)
    if (choice === 'more') await this.addSpeakerTrainTexts()
    else if (choice === 'start' && (await confirmDialog('确定开始生成你的专属AI语音机器人吗？')))
      await this.startSpeakerTrain()
  }

  async addSpeakerTrainTexts() {
    const before = this.speaker!.audioResourceList.length
    const reply = await appNavigator.showBusy(HttpApi.addSpeakerTrainTexts(this.address))
    if (reply.code === 0) this.speaker = reply.speaker
    else if (isUnsure(reply)) await this.loadAISpeaker()
    const added = this.speaker!.audioResourceList.length - before
    if (reply.code !== 0 && !added) showErrorSnackBar(reply.msg)
    else showSnackBar(`新增${added}条待上传语音`, { iconData: 'done' })
  }

  async startSpeakerTrain() {
    await runBusy(this, 'isStarting', async () => {
      const reply = await this.rules.start(this.address)
      if (reply.code === 0) return this.#leaveStarted()
      if (!isUnsure(reply) || !(await this.#isStarted())) showErrorSnackBar(reply.msg)
    })
  }

  /** For a start whose reply was lost: if it has been done, that ends the screen, also later. */
  #isStarted() {
    return lookUp(
      () => HttpApi.getSpeaker(this.address),
      reply => {
        const isStarted =
          reply.code === 0 && reply.speaker.trainState !== AISpeakerTrainJobState.WaitingAudios
        if (isStarted) void this.#leaveStarted()
        return isStarted
      },
    )
  }

  #leaveStarted() {
    eventBus.fire(new AISpeakerSelectorDataRefreshEvent())
    return appNavigator.leaveFor(this, '/tipDialog', {
      imagePath: 'images/ic_create.png',
      description: '正在准备生成你的专属AI语音机器人，大约需要5分钟左右，请耐心等待。',
      buttonText: '知道啦',
    })
  }

  /** A clip may be recognised while the one before is being corrected. */
  #editClip(sentence: AudioResource | undefined, request: () => Promise<Reply<AISpeakerResponse>>) {
    const edit = async () => {
      const reply = await request()
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      if (sentence?.audio) await deleteCachedCopy(sentence.audio.audioPath)
      this.speaker = (reply as AISpeakerResponse).speaker
      // The text of another sentence may be being corrected by then.
      if (!this.isEditContent || this.sentence?.text === sentence?.text) this.updateAsrContent()
    }
    return this.#edits.take(() => runBusy(this, 'isEditing', edit))
  }

  #importFile(audioPath: string) {
    if (!this.speaker) return
    void appNavigator.push('/processAudioList', {
      language: this.language,
      audioPath,
      pcmPath: this.pcmPath,
      onAudioAvailable: asrRequestId => void this.editSpkResSpeaker(asrRequestId),
    })
  }
}
