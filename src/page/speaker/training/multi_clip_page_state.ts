import { Language } from '../../../model/enum/named_enums'
import { HttpApi } from '../../../net/http_api'
import { showToast } from '../../../utils/message'
import { tenClips } from './checklist'
import { type TrainingRules, TrainingState } from './training_state'

/** A voice from ten clips or more, one for each of the server's sentences. */
export class UploadAISpeakerAudiosPageState extends TrainingState {
  readonly rules: TrainingRules = {
    needs: tenClips,
    texts: {
      tips: [
        '上传10条不重复的语音，即可开始生成克隆了音色、语调的AI语音机器人。',
        '上传不重复语音的数量越多，生成AI语音机器人的质量越好。',
      ],
      upload: '知道啦，继续上传语音',
    },
    maxDuration: 7_800_000,
    languages: [Language.ZH, Language.EN, Language.JA],
    languageTip: '请选择中、英、日三语中一种作为克隆语言',
    start: HttpApi.startSpeakerTrain,
  }

  get sentenceCount(): number {
    return this.speaker?.audioResourceList.length ?? 0
  }

  get hasNext(): boolean {
    return this.index < this.sentenceCount - 1
  }

  previous() {
    if (this.index > 0) this.#show(this.index - 1)
  }

  next() {
    if (!this.clip) showToast('请录制或上传本地语音')
    else if (this.hasNext) this.#show(this.index + 1)
  }

  #show(index: number) {
    this.index = index
    this.updateAsrContent()
  }
}
