import { AppLifecycleStateChangeEvent } from '../../../eventbus/events'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { ScannerPlatformView } from '../../../platform_view/scanner_view'
import { showErrorSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { DarkPageState } from '../../../widget/dark_page_state'
import { askForCamera } from './ask_for_camera'
import { addressOf, openingOf } from './scanned_codes'

/** The screen slides in before the phone's question covers it. In milliseconds. */
const askingDelay = 350

/** Reads the app's own codes, and gives way to what they stand for. */
export class QRCodeScanPageState extends DarkPageState {
  readonly scanner = new ScannerPlatformView({
    onCode: code => void this.startScan(code),
    onFailure: () => showErrorSnackBar('相机初始化失败'),
  })
  @state accessor isTorchOn = false
  isBusy = false
  @state accessor #isGranted = false
  @state accessor #isCovered = false
  @state accessor #isInBackground = false
  /** Codes that lead nowhere, and may stay in view. */
  readonly #skipped = new Set<string>()

  /** The camera is open only while it can be seen. */
  get isScanning(): boolean {
    return this.#isGranted && !this.#isCovered && !this.#isInBackground
  }

  override initState() {
    super.initState()
    this.listen(AppLifecycleStateChangeEvent, ({ state }) => {
      if (state !== 'paused' && state !== 'resumed') return
      this.#isInBackground = state === 'paused'
      if (this.#isInBackground) this.isTorchOn = false
    })
    this.setTimer(askingDelay, () => void this.checkCameraPermission())
  }

  override didPushNext() {
    super.didPushNext()
    this.#isCovered = true
    this.isTorchOn = false
  }

  override didPopNext() {
    super.didPopNext()
    this.#isCovered = false
  }

  async checkCameraPermission() {
    this.#isGranted = await askForCamera()
  }

  toggleTorch() {
    this.isTorchOn = !this.isTorchOn
    void this.scanner.setTorch(this.isTorchOn)
  }

  async startScan(code: string) {
    const address = addressOf(code)
    if (!address || this.#skipped.has(address)) return
    await runBusy(this, 'isBusy', async () => {
      const reply = await appNavigator.showBusy(HttpApi.getQRCodeResultByProfileUrl(address))
      if (!this.isInFront) return
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      const open = openingOf(reply)
      if (open) await open(this)
      else this.#skipped.add(address)
    })
  }
}
