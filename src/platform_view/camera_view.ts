import { nothing } from '../channel/method_channel'
import { flag } from '../model/json'
import { EmbeddedView } from './embedded_view'

export type Lens = 'front' | 'back'

/** What a camera sees. It is black until it is opened, and closes when it leaves the screen. */
export class CameraPlatformView extends EmbeddedView {
  protected readonly viewType = 'camera'

  /** In place of the lens that is open. Answers false when a later opening or closing has overtaken it. */
  open = (lens: Lens, withSound: boolean) => this.call('open', flag(), { lens, withSound })
  async close() {
    if (this.isCreated) await this.call('close', nothing)
  }
  setTorch = (isOn: boolean) => this.call('setTorch', nothing, { isOn })
  takePicture = (path: string) => this.call('takePicture', nothing, { path })
  /** Done when the clip has begun. */
  startRecording = () => this.call('startRecording', nothing)
  stopRecording = (path: string) => this.call('stopRecording', nothing, { path })
}
