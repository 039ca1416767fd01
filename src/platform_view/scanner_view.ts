import { nothing } from '../channel/method_channel'
import { EmbeddedView } from './embedded_view'

interface ScannerListener {
  /** A code that stays in view is told once a second. */
  onCode: (text: string) => void
  /** The camera couldn't be opened. */
  onFailure: () => void
}

/** The back camera's picture, in which QR codes are read for as long as it is on screen. */
export class ScannerPlatformView extends EmbeddedView {
  protected readonly viewType = 'scanner'
  protected override readonly events = 'scanner_event_'

  constructor({ onCode, onFailure }: ScannerListener) {
    super(undefined, ({ code }) => (typeof code === 'string' ? onCode(code) : onFailure()))
  }

  async setTorch(isOn: boolean) {
    if (this.isCreated) await this.call('setTorch', nothing, { isOn })
  }
}
