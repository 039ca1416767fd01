import { type Lifetime, ResultWait } from '../../answers/result_wait'
import { phone } from '../../channel/phone'
import { AsrResultEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Audio } from '../../model/audio'
import type { OSSPutType } from '../../model/enum/enums'
import type { Language } from '../../model/enum/named_enums'
import { type AsrResult, audioOfResult } from '../../model/job_result'
import { HttpApi } from '../../net/http_api'
import { showToast } from '../../utils/message'
import { upload } from '../files/upload'

/** In milliseconds. */
const longestRecognition = 60_000

export interface Recording {
  /** A file of bare samples on this phone. */
  path: string
  ossPutType: OSSPutType
  /** What is spoken. */
  language: Language
}

/** Hears of a voice whose text has been recognised, and of the id that requests name it by. */
export type OnRecognised = (asrRequestId: string, audio: Audio) => void

/**
 * Brings recordings to the server, one at a time, and hands them over with the text that it has heard in them.
 * Nobody hears of them once `owner` has ended, or the account has changed.
 */
export class Recognition {
  readonly #wait: ResultWait<AsrResult>
  #hasEnded = false

  constructor(owner: Lifetime) {
    this.#wait = new ResultWait(owner, AsrResultEvent)
    owner.endWith(() => (this.#hasEnded = true))
  }

  /**
   * Ends when the voice has been handed over or the user has been told why not; a result after the time-out is still
   * handed over.
   */
  async run({ path, ossPutType, language }: Recording, onRecognised: OnRecognised): Promise<void> {
    this.drop()
    const isSameAccount = account.watch()
    const isWanted = () => !this.#hasEnded && isSameAccount()
    const take = (result: AsrResult) => {
      if (!isWanted()) return
      if (result.error) showToast(result.error)
      else onRecognised(result.asrRequestId, audioOfResult(result))
    }
    const uploaded = await uploadCopy(ossPutType, path)
    if (!isWanted()) return
    if (!uploaded) return showToast('上传语音失败')
    const { requestId, key: audioPath } = uploaded
    const outcome = await this.#wait.run({
      request: () => HttpApi.asr({ ossPutType, requestId, audioPath, language }),
      matches: (result, reply) => result.asrRequestId === reply.asrRequestId,
      isOurs: result => result.audioPath === audioPath,
      timeout: longestRecognition,
      onLate: take,
    })
    if (outcome.kind === 'result') take(outcome.result)
    else if (!isWanted()) return
    else if (outcome.kind === 'refused') showToast(outcome.msg)
    else if (outcome.kind === 'timeout') showToast('语音识别超时')
  }

  /** The last recording's result is no longer wanted. */
  drop() {
    this.#wait.drop()
  }
}

/** The next screen may record to the same path before this has left. */
async function uploadCopy(ossPutType: OSSPutType, path: string) {
  const { files } = phone()
  const copy = `${path}-${Date.now()}`
  await files.write(copy, await files.read(path))
  try {
    return await upload.voice(ossPutType, copy)
  } finally {
    await files.delete(copy)
  }
}
