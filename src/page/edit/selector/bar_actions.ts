import { ElementActionType, SelectActionType, VideoActionType } from '../../../model/enum/editor'
import { ElementEditAction, type RenderElement } from '../../../model/render_element'
import { appNavigator } from '../../../navigation/navigator'
import { showErrorSnackBar } from '../../../utils/message'
import { mayUseVideos } from '../../../widget/pictures/photo_openers'
import { editElement } from '../element_edits'
import type { ActionsViewState } from './actions_view_state'
import { showAnimationSelector, showVolumeSelector } from './floating_dialog'
import type { ClipTap, ElementTap } from './open_panel'

// What the items of the two action bars do.

/** In microseconds. */
const shortestPart = 500_000
/** From the top of a row to the top of the pointer above it. */
const pointerRise = 25

function split(element: RenderElement, at: number) {
  const first = at - element.start
  const rest = element.length - first
  if (first < 0 || rest < 0) return showErrorSnackBar('当前位置不可分割')
  if (Math.min(first, rest) < shortestPart) return showErrorSnackBar('分割距离太近')
  const cut = element.isSound ? { cutDuration: Math.trunc(first * element.speed) } : { duration: first }
  editElement(ElementEditAction.Split, element.copyWith({ isAutoFit: false, ...cut }))
}

export function actOnElement(
  actions: ActionsViewState,
  { elementId, x, y }: ElementTap,
  action: ElementActionType,
  isClosed: boolean,
) {
  const { canvas, controller } = actions.editing
  if (isClosed) actions.reset()
  void controller.selectElementAction(action, elementId, isClosed)
  const element = canvas.findElement(elementId)
  if (isClosed || !element) return
  const change = (edit: ElementEditAction, values: Partial<RenderElement>) =>
    editElement(edit, (canvas.findElement(elementId) ?? element).copyWith(values))

  switch (action) {
    case ElementActionType.Split:
      return split(element, canvas.currentTime)
    case ElementActionType.Copy:
      return editElement(ElementEditAction.Copy, element)
    case ElementActionType.Delete:
      return editElement(ElementEditAction.Delete, element)
    case ElementActionType.Volume:
      return void showVolumeSelector(
        { y: y - pointerRise },
        { volume: element.volume, onChanged: volume => change(ElementEditAction.Volume, { volume }) },
      )
    case ElementActionType.Animation:
      return void showAnimationSelector(
        { x },
        {
          animationType: element.animationType,
          onSelect: animationType => change(ElementEditAction.Animation, { animationType }),
        },
      )
    case ElementActionType.Edit:
      actions.close()
      return void actions.open({ type: SelectActionType.Text, element })
  }
}

export async function actOnClip(
  actions: ActionsViewState,
  clip: ClipTap,
  action: VideoActionType,
  isClosed: boolean,
) {
  const { editing } = actions
  const { videoIndex } = clip
  if (isClosed) actions.reset()
  else if (action === VideoActionType.Volume) {
    const onChanged = (volume: number) => {
      // The bar stays open, and may be asked again.
      clip.volume = volume
      void editing.controller.updateVideoVolume(videoIndex, volume)
    }
    return showVolumeSelector({}, { volume: clip.volume, onChanged })
  } else if (action === VideoActionType.Add) {
    if ((await mayUseVideos()) && editing.mounted)
      await appNavigator.push('/mediaVideoSelector', { isFromHomePage: false, videoIndex })
    return
  }
  await editing.controller.selectVideoAction(action, videoIndex, isClosed)
}
