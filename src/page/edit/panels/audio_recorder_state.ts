import { AudioPlugin } from '../../../channel/audio_plugin'
import { DownloadTaskManager } from '../../../manager/files/download_task_manager'
import { PageState, state } from '../../../navigation/page_state'
import { DirectoryInfo } from '../../../utils/directory_info'
import { showErrorSnackBar } from '../../../utils/message'
import type { AudioRecorderViewProps } from '../selector/panel_props'

/** In microseconds. */
export const longestVoiceOver = 30_000_000
/** In milliseconds. */
const tick = 50
const failureText = '录音失败，请重试'

export class AudioRecorderViewState extends PageState<AudioRecorderViewProps> {
  /** In microseconds. */
  @state accessor elapsed = 0
  @state accessor isProcessing = false
  /** The microphone is open, which takes a while: what is said from now on isn't lost. */
  @state accessor isHearing = false
  #recording: { elementId: string; recordPath: string } | undefined
  #ticker: ReturnType<typeof setInterval> | undefined

  get isRecording() {
    return this.#recording !== undefined
  }

  override initState() {
    // It arrives while the user speaks. If it doesn't, the end of the recording asks again.
    AudioPlugin.prepareConversions().catch(() => {})
  }

  override dispose() {
    if (this.#takeRecording()) AudioPlugin.stopRecording().catch(() => {})
  }

  async startRecording() {
    if (this.isRecording || this.isProcessing) return
    const recordPath = `${DirectoryInfo.editVideoPath}/record${Date.now()}`
    const recording = (this.#recording = { elementId: DownloadTaskManager.genTaskId(), recordPath })
    this.redraw()
    try {
      await AudioPlugin.startRecording(recording.elementId, recordPath)
      if (this.#recording !== recording) return
      this.isHearing = true
      this.#startTimer()
    } catch {
      if (this.#recording !== recording) return
      this.#takeRecording()
      showErrorSnackBar(failureText)
    }
  }

  async stopRecording() {
    const recording = this.#takeRecording()
    if (!recording) return
    const converting = this.#convert()
    this.args.onRecordFinished(recording.elementId, recording.recordPath, converting)
    await converting
  }

  async #convert() {
    this.isProcessing = true
    try {
      await AudioPlugin.stopRecording()
      return true
    } catch {
      showErrorSnackBar(failureText)
      return false
    } finally {
      this.isProcessing = false
    }
  }

  #startTimer() {
    const startTime = Date.now()
    this.#ticker = setInterval(() => {
      this.elapsed = (Date.now() - startTime) * 1000
      if (this.elapsed >= longestVoiceOver) void this.stopRecording()
    }, tick)
  }

  /** Whoever takes the recording ends it, so it ends once. */
  #takeRecording() {
    const recording = this.#recording
    this.#recording = undefined
    clearInterval(this.#ticker)
    this.isHearing = false
    this.elapsed = 0
    return recording
  }
}
