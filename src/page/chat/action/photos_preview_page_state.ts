import { eventBus } from '../../../eventbus/event_bus'
import { PictureActionEvent, SelectedPicturesEvent } from '../../../eventbus/events'
import { PictureAction } from '../../../model/enum/picker_actions'
import { state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { showToast } from '../../../utils/message'
import { DarkPageState } from '../../../widget/dark_page_state'
import { endPick } from './end_pick'

export class PhotosPreviewPageState extends DarkPageState<ArgsOf<'/photosPreview'>> {
  @state accessor currentPath = ''
  /** Never changed in place: the first is the selector's own. */
  @state accessor selectedPaths: string[] = []

  override initState() {
    super.initState()
    this.currentPath = this.args.path
    this.selectedPaths = this.args.selectedPaths
  }

  get isCurrentSelected() {
    return this.selectedPaths.includes(this.currentPath)
  }

  toggle() {
    const { currentPath, selectedPaths, isCurrentSelected } = this
    const { maxSelectCount } = this.args
    if (!isCurrentSelected && selectedPaths.length >= maxSelectCount)
      return showToast(`最多选择${maxSelectCount}张图片`)
    this.selectedPaths = isCurrentSelected
      ? selectedPaths.filter(path => path !== currentPath)
      : [...selectedPaths, currentPath]
    const action = isCurrentSelected ? PictureAction.Unselect : PictureAction.Select
    eventBus.fire(new PictureActionEvent(action, currentPath))
  }

  confirm() {
    const { selectedPaths } = this
    if (selectedPaths.length) endPick(this.args.fromRouteName, new SelectedPicturesEvent(selectedPaths))
  }
}
