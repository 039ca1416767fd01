import { SetAIStandInSettingsResultEvent } from '../../../eventbus/events'
import { ResultWait } from '../../../manager/result_wait'
import { savePicture } from '../../../manager/save_to_gallery'
import type { AIStandInImage, AIStandInSetting } from '../../../model/ai_stand_in'
import { PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { showToast } from '../../../utils/message'
import { pause } from '../../../utils/pause'
import { runBusy } from '../../../utils/run_busy'
import { doubleTapTime } from '../../../widget/repeated_taps'
import { resultOf } from '../job_outcome'

export class AIStandInSettingImagesPageState extends PageState<void, AIStandInSetting> {
  @state accessor settings: AIStandInSetting | undefined = undefined
  /** The picture in the preview. It is in use only after 修改. */
  @state accessor selection: Pick<AIStandInImage, 'path' | 'large'> = { path: '', large: '' }
  @state accessor isBusy = false
  readonly #drawing = new ResultWait(this, SetAIStandInSettingsResultEvent)

  override initState() {
    void this.getAIStandInSettings()
  }

  /** Pictures that were made or deleted stay so, and the opener must hear of it. */
  cancel() {
    this.pop(this.settings)
  }

  override onBack() {
    this.cancel()
    return false
  }

  async getAIStandInSettings() {
    const reply = await HttpApi.getAIStandInSettingDetail()
    if (reply.code === 0) this.#show(reply.settings)
    else showToast(reply.msg)
  }

  createAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const request = () => HttpApi.createAIStandInSettingImage()
      const settings = resultOf(await this.#drawing.run({ request }))?.settings
      if (!settings) return
      this.settings = settings
      this.selection = settings.images[0] ?? this.selection
    })
  }

  removeAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const removal = HttpApi.removeAIStandInSettingImage({ image: this.selection.path })
      // After a quick reply, the second tap of a double tap would delete the picture that is shown next.
      const [reply] = await Promise.all([removal, pause(doubleTapTime)])
      if (reply.code === 0) this.#show(reply.settings)
      else showToast(reply.msg)
    })
  }

  setAIStandInSettingImage() {
    return runBusy(this, 'isBusy', async () => {
      const reply = await HttpApi.setAIStandInSettingImage({ image: this.selection.path })
      if (reply.code !== 0) showToast(reply.msg)
      else if (this.mounted) this.pop(reply.settings)
    })
  }

  startDownload() {
    return savePicture(this.selection.large)
  }

  #show(settings: AIStandInSetting) {
    this.settings = settings
    this.selection = { path: settings.selectedImagePath, large: settings.selectedImageLarge }
  }
}
