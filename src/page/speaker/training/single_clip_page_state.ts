import { ResultWait } from '../../../answers/result_wait'
import { AITtsCloneResultEvent } from '../../../eventbus/events'
import { Language } from '../../../model/enum/named_enums'
import type { AITtsCloneResult } from '../../../model/job_result'
import { HttpApi } from '../../../net/http_api'
import { isUnsure } from '../../../net/response/failure_code'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { longestWait, showTryAudioDialog } from '../../../widget/audio/waiting_dialogs'
import { oneClip } from './checklist'
import { type TrainingRules, TrainingState } from './training_state'

/** A voice from one clip, which can be heard on trial before it is made. */
export class UploadAISpeakerAudioPageState extends TrainingState {
  readonly rules: TrainingRules = {
    needs: oneClip,
    texts: {
      tips: [
        '上传1条单人说话语音，即可开始生成克隆了音色、语调的AI语音机器人。',
        '音频越清晰，生成AI语音机器人的质量越好。',
      ],
      upload: '知道啦，上传语音',
    },
    maxDuration: 11_800_000,
    languages: [Language.ZH, Language.EN],
    languageTip: '请选择中文或英文作为克隆语言',
    start: HttpApi.startGenSpeaker,
  }

  isTrying = false
  readonly #trial = new ResultWait(this, AITtsCloneResultEvent)
  #closeDialog = () => {}

  async trySpeakerAudio() {
    if (!this.clip) return showToast('请添加音频')
    await runBusy(this, 'isTrying', async () => {
      const outcome = await this.#trial.run({
        request: () => this.#requestTrial(),
        matches: ({ jobId }, { tryJobId }) => jobId === tryJobId,
        // When the dialog says to try again, that is possible.
        timeout: longestWait,
        onLate: result => this.#takeTrial(result),
      })
      if (outcome.kind === 'result') this.#takeTrial(outcome.result)
      else if (outcome.kind === 'refused') {
        showErrorSnackBar(outcome.msg)
        // It may have been counted all the same.
        if (isUnsure(outcome)) void this.loadAISpeaker()
      }
    })
  }

  async #requestTrial() {
    const reply = await HttpApi.trySpeakerAudio(this.address)
    if (reply.code === 0) {
      this.speaker!.tryCount = reply.tryCount
      this.redraw()
      if (this.isInFront) this.#closeDialog = showTryAudioDialog()
    }
    return reply
  }

  #takeTrial({ error }: AITtsCloneResult) {
    this.#closeDialog()
    if (error) showToast(error)
    else void this.loadAISpeaker()
  }
}
