import { eventBus } from '../../eventbus/event_bus'
import { VideoActionEvent } from '../../eventbus/events'
import { VideoAction } from '../../model/enum/picker_actions'
import { state } from '../../navigation/page_state'
import { pause } from '../../utils/pause'
import { runBusy } from '../../utils/run_busy'
import { CameraState, type Device } from './camera_state'

// In milliseconds.
const shortestClip = 1000
const longestClip = 30_000
/** The button stays as it is until the preview has covered it. */
const resetDelay = 100

/** Records a clip while its button is held, tells the video selectors of it, and shows it. */
export abstract class RecorderState<Args> extends CameraState<Args> {
  readonly devices: Device[] = ['camera', 'microphone']
  /** From the press until the next clip can be recorded. */
  @state accessor isRecording = false
  #startTime: number | undefined
  #stopTime: number | undefined
  #release = () => {}

  protected abstract openPreview(path: string): void

  /** How much of the longest clip has been recorded, from 0 to 1. */
  get progress(): number {
    if (this.#startTime === undefined) return 0
    return Math.min(1, ((this.#stopTime ?? Date.now()) - this.#startTime) / longestClip)
  }

  async startRecording() {
    if (!this.hasPicture) return
    await runBusy(this, 'isRecording', () => this.#record(), '拍摄失败，请重试')
  }

  /** Also before the clip has begun: it then lasts the shortest time. */
  stopRecording() {
    this.#release()
  }

  /** A clip ends with an error when its camera is changed. */
  override switchCamera() {
    if (!this.isRecording) super.switchCamera()
  }

  protected override didLeaveApp() {
    if (this.isRecording) this.stopRecording()
    else super.didLeaveApp()
  }

  override dispose() {
    super.dispose()
    this.stopRecording()
  }

  async #record() {
    const released = new Promise<void>(resolve => (this.#release = resolve))
    let limit: ReturnType<typeof setTimeout> | undefined
    try {
      await this.view.startRecording()
      this.#startTime = Date.now()
      limit = setTimeout(this.#release, longestClip)
      await Promise.all([pause(shortestClip), released])
      if (this.mounted) await this.#keepClip(this.#startTime)
    } catch (error) {
      // Closing the screen takes the camera away from under the clip.
      if (this.mounted) throw error
    } finally {
      clearTimeout(limit)
      this.#startTime = this.#stopTime = undefined
      this.closeInBackground()
    }
  }

  async #keepClip(startTime: number) {
    this.#stopTime = Date.now()
    const path = await this.newPath('video', 'mp4')
    await this.view.stopRecording(path)
    if (!this.mounted) return
    eventBus.fire(new VideoActionEvent(VideoAction.Insert, path, (this.#stopTime - startTime) * 1000))
    this.openPreview(path)
    await pause(resetDelay)
  }
}
