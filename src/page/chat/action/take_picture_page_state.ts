import { eventBus } from '../../../eventbus/event_bus'
import { PictureActionEvent } from '../../../eventbus/events'
import { PictureAction } from '../../../model/enum/picker_actions'
import { appNavigator } from '../../../navigation/navigator'
import type { ArgsOf } from '../../../navigation/route_types'
import { runBusy } from '../../../utils/run_busy'
import { CameraState, type Device } from '../../../widget/camera/camera_state'

export class TakePicturePageState extends CameraState<ArgsOf<'/takePicture'>, string> {
  readonly devices: Device[] = ['camera']
  isTakingPicture = false
  readonly #taken: string[] = []

  async takePicture() {
    if (this.hasPicture) await runBusy(this, 'isTakingPicture', () => this.#take(), '拍照失败，请重试')
  }

  async #take() {
    const path = await this.newPath('picture', 'jpg')
    if (this.mounted) await this.view.takePicture(path)
    if (!this.mounted) return
    const { isFromAvatarSelector, ...pick } = this.args
    if (isFromAvatarSelector) return this.pop(path)
    // The newest is meant: it replaces one that was taken before it, and what no longer fits gives way.
    const selectedPaths = [...pick.selectedPaths, path].slice(-pick.maxSelectCount)
    for (const selected of [...pick.selectedPaths, ...this.#taken])
      if (!selectedPaths.includes(selected))
        eventBus.fire(new PictureActionEvent(PictureAction.Unselect, selected))
    eventBus.fire(new PictureActionEvent(PictureAction.Insert, path))
    this.#taken.push(path)
    void appNavigator.push('/photosPreview', { ...pick, path, selectedPaths })
  }
}
