import { ResultWait } from '../../../answers/result_wait'
import { SetAIStandInSettingsResultEvent } from '../../../eventbus/events'
import { changeStandIn, standInChanges } from '../../../manager/account/stand_in_changes'
import { savePicture } from '../../../manager/files/save_to_gallery'
import type { AIStandInImage, AIStandInSetting } from '../../../model/ai_stand_in'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { showToast } from '../../../utils/message'
import { pause } from '../../../utils/pause'
import { runBusy } from '../../../utils/run_busy'
import { doubleTapTime } from '../../../widget/shell/repeated_taps'
import { resultOf } from '../job_outcome'

export class AIStandInSettingImagesPageState extends PageState {
  @stateWith(standInChanges) accessor settings: AIStandInSetting | undefined = undefined
  /** The picture in the preview. It is in use only after 修改. */
  @state accessor selection: Pick<AIStandInImage, 'path' | 'large'> = { path: '', large: '' }
  @state accessor isBusy = false
  readonly #drawing = new ResultWait(this, SetAIStandInSettingsResultEvent)

  override initState() {
    void this.getAIStandInSettings()
  }

  /** Pictures that were made or deleted stay so. */
  cancel() {
    this.pop()
  }

  getAIStandInSettings() {
    return this.learn(HttpApi.getAIStandInSettingDetail, {}, ({ settings }) => {
      // A picture that was drawn meanwhile has brought them already.
      if (this.settings) return
      this.settings = settings
      this.#selectUsed()
    })
  }

  createAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const request = () => HttpApi.createAIStandInSettingImage()
      const settings = resultOf(await this.#drawing.run({ request }))?.settings
      if (!settings) return
      this.settings ??= settings
      this.selection = settings.images[0] ?? this.selection
    })
  }

  removeAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const { path: image } = this.selection
      const removal = this.#change(() => HttpApi.removeAIStandInSettingImage({ image }))
      // After a quick reply, the second tap of a double tap would delete the picture that is shown next.
      const [isRemoved] = await Promise.all([removal, pause(doubleTapTime)])
      if (isRemoved) this.#selectUsed()
    })
  }

  setAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const { path: image, large } = this.selection
      const used = { selectedImagePath: image, selectedImageLarge: large }
      const isSet = await this.#change(() => HttpApi.setAIStandInSettingImage({ image }), used)
      if (isSet && this.mounted) this.pop()
    })
  }

  startDownload() {
    return savePicture(this.selection.large)
  }

  #selectUsed() {
    const { selectedImagePath, selectedImageLarge } = this.settings!
    this.selection = { path: selectedImagePath, large: selectedImageLarge }
  }

  /** Until the server tells how it has left the pictures, they are shown with `change`. Answers whether it was taken. */
  async #change(
    send: () => ReturnType<typeof HttpApi.setAIStandInSettingImage>,
    change?: Partial<AIStandInSetting>,
  ) {
    if (!this.settings) return false
    const { id, images, selectedImagePath, selectedImageLarge } = this.settings
    const reply = await changeStandIn(id, { images, selectedImagePath, selectedImageLarge, ...change }, send)
    if (reply && reply.code !== 0) showToast(reply.msg)
    return reply?.code === 0
  }
}
