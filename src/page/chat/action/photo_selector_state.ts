import { PictureActionEvent, SelectedPicturesEvent } from '../../../eventbus/events'
import { PictureAction } from '../../../model/enum/picker_actions'
import { type JsonMap, listOf, text } from '../../../model/json'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { PhotoSelectorPlatformView } from '../../../platform_view/media_views'
import { showErrorSnackBar } from '../../../utils/message'
import { lightMode } from '../../../utils/system_bars'
import { endPick } from './end_pick'

const sayLimit = (count: number) => showErrorSnackBar(`最多选择${count}张图片`)

/** The phone's album keeps the selection; the preview and the camera above tell it their changes through this. */
export class PhotoSelectorState extends PageState<ArgsOf<'/photoSelector'>> {
  selectorView!: PhotoSelectorPlatformView
  @state accessor isLoading = true
  @state accessor selectedPaths: string[] = []

  override initState() {
    lightMode()
    this.selectorView = new PhotoSelectorPlatformView(
      () => void this.selectorView.initData(),
      event => this.#hear(event),
      this.args.maxSelectCount,
    )
    this.listen(PictureActionEvent, event => void this.#relay(event))
  }

  confirm() {
    const { selectedPaths } = this
    if (selectedPaths.length) endPick(this.args.fromRouteName, new SelectedPicturesEvent(selectedPaths))
  }

  #hear(event: JsonMap) {
    if (!this.mounted) return
    const { dataInitialized, clickPath, selectPaths, clickCamera, onSelectedMaxCount, showCloudSyncTip } =
      event
    const pick = () => ({ ...this.args, selectedPaths: this.selectedPaths })
    if (dataInitialized != null) this.isLoading = false
    if (typeof clickPath === 'string')
      void appNavigator.push('/photosPreview', { ...pick(), path: clickPath })
    if (selectPaths != null) this.selectedPaths = listOf(text()).read(selectPaths, 'selectPaths')
    if (clickCamera != null)
      void appNavigator.push('/takePicture', { ...pick(), isFromAvatarSelector: false })
    if (typeof onSelectedMaxCount === 'number') sayLimit(onSelectedMaxCount)
    if (showCloudSyncTip != null) showErrorSnackBar('图片同步中')
  }

  #relay({ action, path }: PictureActionEvent) {
    const { selectorView, selectedPaths, args } = this
    switch (action) {
      case PictureAction.Insert:
        return selectorView.insertPhoto(path)
      case PictureAction.Unselect:
        return selectorView.unselectPhoto(path)
      case PictureAction.Select:
        if (selectedPaths.length >= args.maxSelectCount) return sayLimit(args.maxSelectCount)
        return selectorView.selectPhoto(path)
    }
  }
}
