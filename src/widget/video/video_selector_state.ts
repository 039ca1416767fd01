import { VideoActionEvent } from '../../eventbus/events'
import { VideoAction } from '../../model/enum/picker_actions'
import type { JsonMap } from '../../model/json'
import { PageState, state } from '../../navigation/page_state'
import { VideoSelectorPlatformView } from '../../platform_view/media_views'
import { showErrorSnackBar } from '../../utils/message'
import { lightMode } from '../../utils/system_bars'

/** Lets the user select one of the phone's videos. Each screen says where its ways lead. */
export abstract class VideoSelectorState<Args> extends PageState<Args> {
  readonly selectorView: VideoSelectorPlatformView = new VideoSelectorPlatformView(
    () => void this.selectorView.initData(),
    event => this.#hear(event),
  )
  @state accessor isLoading = true
  @state accessor selectPath = ''

  protected abstract openPreview(path: string): void
  protected abstract openCamera(): void
  protected abstract take(path: string): void

  override initState() {
    lightMode()
    this.listen(VideoActionEvent, ({ action, path, duration }) => {
      if (action === VideoAction.Insert) void this.selectorView.insertVideo(path, Math.trunc(duration / 1000))
    })
  }

  confirm() {
    if (this.selectPath) this.take(this.selectPath)
  }

  #hear({ dataInitialized, clickPath, selectPath, clickCamera, showCloudSyncTip }: JsonMap) {
    if (!this.mounted) return
    if (dataInitialized != null) this.isLoading = false
    if (typeof clickPath === 'string') this.openPreview(clickPath)
    if (typeof selectPath === 'string') this.selectPath = selectPath
    if (clickCamera != null) this.openCamera()
    if (showCloudSyncTip != null) showErrorSnackBar('视频同步中')
  }
}
