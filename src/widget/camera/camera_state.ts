import { permissions } from '../../channel/permissions'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { CameraManager } from '../../channel/camera_manager'
import { appNavigator } from '../../navigation/navigator'
import { state } from '../../navigation/page_state'
import { CameraPlatformView, type Lens } from '../../platform_view/camera_view'
import { DirectoryInfo } from '../../utils/directory_info'
import { showErrorSnackBar } from '../../utils/message'
import { formatDate } from '../../utils/time_labels'
import { exists } from '../../utils/files'
import { DarkPageState } from '../dark_page_state'

export const deviceNames = { camera: '相机', microphone: '麦克风' }
export type Device = keyof typeof deviceNames

const openingFailure = '相机初始化失败'

/** A screen with a camera: the permissions, the lens and the torch. The camera is open only while it can be seen. */
export abstract class CameraState<Args, Result = void> extends DarkPageState<Args, Result> {
  /** What the user must allow. */
  abstract readonly devices: Device[]
  readonly view = new CameraPlatformView(() => void this.#open())
  /** Those that he hasn't allowed; unknown in the first moment. */
  @state accessor missing: Device[] | undefined
  @state accessor cameraLensDirection: Lens = 'back'
  @state accessor isTorchOn = false
  @state accessor hasPicture = false
  #isCovered = false
  #isInBackground = false

  override initState() {
    super.initState()
    this.listen(AppLifecycleStateChangeEvent, ({ state }) => {
      if (state !== 'paused' && state !== 'resumed') return
      this.#isInBackground = state === 'paused'
      if (this.#isInBackground) this.didLeaveApp()
      else if (!this.hasPicture) void this.#open()
    })
    void this.checkPermission()
  }

  override didPushNext() {
    super.didPushNext()
    this.#isCovered = true
    this.#close()
  }

  override didPopNext() {
    super.didPopNext()
    this.#isCovered = false
    void this.#open()
  }

  override dispose() {
    this.#close()
  }

  protected didLeaveApp() {
    this.#close()
  }

  /** For whoever has kept the camera open beyond `didLeaveApp`. */
  protected closeInBackground() {
    if (this.#isInBackground) this.#close()
  }

  /** Asks the user nothing. */
  async checkPermission() {
    const statuses = await Promise.all(this.devices.map(permissions.status))
    await this.#chooseLens()
    this.missing = this.devices.filter((_, index) => statuses[index] !== 'granted')
  }

  async requestPermission(device: Device) {
    if (!this.missing?.includes(device)) return
    const status = await permissions.status(device)
    if (status === 'denied') return void appNavigator.push('/permissionDialog', { permission: device })
    if (status === 'granted' || (await permissions.request(device))) {
      await this.#chooseLens()
      this.missing = this.missing.filter(other => other !== device)
    } else if (!CameraManager.cameras.length) showErrorSnackBar(openingFailure)
  }

  toggleTorch() {
    if (!this.hasPicture) return
    this.isTorchOn = !this.isTorchOn
    void this.view.setTorch(this.isTorchOn)
  }

  switchCamera() {
    if (!CameraManager.hasBackCamera || !CameraManager.hasFrontCamera) return
    this.cameraLensDirection = this.cameraLensDirection === 'back' ? 'front' : 'back'
    void this.#open()
  }

  /** Where a new photo or clip is kept. Several times of day are spelled alike, and a message may name the older file. */
  protected async newPath(kind: string, extension: string): Promise<string> {
    const stem = `${DirectoryInfo.cameraPath}/${kind}_${formatDate()}`
    let path = `${stem}.${extension}`
    for (let count = 2; await exists(path); count++) path = `${stem}_${count}.${extension}`
    return path
  }

  async #chooseLens() {
    // Which way the cameras look is told only to those who may use them.
    await CameraManager.init().catch(() => {})
    const isFrontOnly = CameraManager.hasFrontCamera && !CameraManager.hasBackCamera
    this.cameraLensDirection = isFrontOnly ? 'front' : 'back'
  }

  async #open() {
    if (!this.mounted || this.#isCovered || this.#isInBackground || this.view.id === undefined) return
    this.hasPicture = this.isTorchOn = false
    try {
      const withSound = this.devices.includes('microphone')
      if (await this.view.open(this.cameraLensDirection, withSound)) this.hasPicture = true
    } catch {
      if (this.mounted) showErrorSnackBar(openingFailure)
    }
  }

  #close() {
    this.hasPicture = this.isTorchOn = false
    void this.view.close()
  }
}
