import { phone } from '../channel/phone'
import { AsrResultEvent } from '../eventbus/events'
import type { Audio } from '../model/audio'
import type { OSSPutType } from '../model/enum/enums'
import type { Language } from '../model/enum/named_enums'
import { type AsrResult, audioOfResult } from '../model/job_result'
import { HttpApi } from '../net/http_api'
import { showToast } from '../utils/message'
import { type Lifetime, ResultWait } from './result_wait'
import { upload } from './upload'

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

/** Brings recordings to the server, one at a time, and hands them over with the text that it has heard in them. */
export class Recognition {
  readonly #wait: ResultWait<AsrResult>
  readonly #onRecognised: OnRecognised

  constructor(screen: Lifetime, onRecognised: OnRecognised) {
    this.#wait = new ResultWait(screen, AsrResultEvent)
    this.#onRecognised = onRecognised
  }

  /**
   * Ends when the voice has been handed over or the user has been told why not; a result after the time-out is still
   * handed over. Only a failed upload is the caller's to tell of.
   */
  async run({ path, ossPutType, language }: Recording): Promise<{ isUploaded: boolean }> {
    this.drop()
    const uploaded = await uploadCopy(ossPutType, path)
    if (!uploaded) return { isUploaded: false }
    const { requestId, key: audioPath } = uploaded
    const outcome = await this.#wait.run({
      request: () => HttpApi.asr({ ossPutType, requestId, audioPath, language }),
      matches: (result, reply) => result.asrRequestId === reply.asrRequestId,
      timeout: longestRecognition,
      onLate: result => this.#take(result),
    })
    if (outcome.kind === 'result') this.#take(outcome.result)
    else if (outcome.kind === 'refused') showToast(outcome.msg)
    else if (outcome.kind === 'timeout') showToast('语音识别超时')
    return { isUploaded: true }
  }

  /** The last recording's result is no longer wanted. */
  drop() {
    this.#wait.drop()
  }

  #take(result: AsrResult) {
    if (result.error) showToast(result.error)
    else this.#onRecognised(result.asrRequestId, audioOfResult(result))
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
