import { eventBus } from '../../eventbus/event_bus'
import { PreviewFilterEvent, VideoExportEvent } from '../../eventbus/events'
import { FrameScrollState, SelectActionType, VideoState } from '../../model/enum/editor'
import { ElementEditAction, RenderElement } from '../../model/render_element'
import { appNavigator } from '../../navigation/navigator'
import { VideoInfo } from '../../platform_view/video_view'
import { showErrorSnackBar } from '../../utils/message'
import { editElement, type Editing } from './element_edits'
import type { ActionsViewState } from './selector/actions_view_state'
import type { ClipTap, CutTap, ElementTap, OpenPanel } from './selector/open_panel'

/** What the phone's canvas tells; one report may tell several things. Times are in microseconds. */
export interface CanvasReport {
  tip?: string
  videosEmpty?: boolean
  maxElementTime?: number
  progress?: number
  isDone?: boolean
  videoInfos?: unknown[]
  frameScrollState?: FrameScrollState
  currentTime?: number
  videoState?: VideoState
  element?: unknown
  clickTransfer?: CutTap
  clickVideo?: ClipTap
  clickElement?: ElementTap
  previewFilterFrame?: { data: PreviewFilterEvent['data'] }
  touchVideo?: { showSplitGrid: boolean }
}

interface Editor extends Editing {
  readonly actions: ActionsViewState
  videoState: VideoState
  redrawActionView(panel: OpenPanel): void
}

const none: OpenPanel = { type: SelectActionType.None }
const noClip = -1

export function hearCanvas(editor: Editor, report: CanvasReport) {
  const { canvas, controller, actions } = editor
  const isChoosingFilter = () => actions.selectType === SelectActionType.Filter

  if (report.tip) showErrorSnackBar(report.tip)
  if (report.videosEmpty) appNavigator.popUntil('/mediaVideoSelector')
  if (report.maxElementTime != null) canvas.updateAutoFitElements(report.maxElementTime)
  if (report.progress != null) eventBus.fire(new VideoExportEvent(report.progress, report.isDone ?? false))
  if (report.videoInfos) controller.videoInfos = report.videoInfos.map(info => VideoInfo.fromJson(info))
  if (report.frameScrollState === FrameScrollState.End && isChoosingFilter())
    void controller.currentFilterFrames()
  if (report.currentTime != null) canvas.movePlayhead(report.currentTime)
  if (report.videoState != null) {
    const isPlaying = report.videoState === VideoState.PLAY
    editor.videoState = report.videoState
    canvas.set({ visible: !isPlaying })
    if (isPlaying && actions.selectType !== SelectActionType.Audio) editor.redrawActionView(none)
  }
  if (report.element) {
    const element = RenderElement.fromJson(report.element)
    canvas.putElement(element)
    editElement(ElementEditAction.Drag, element)
  }

  const { clickTransfer: cut, clickVideo: clip, clickElement: bar } = report
  if (cut) editor.redrawActionView({ type: SelectActionType.Transfer, ...cut })
  if (clip)
    editor.redrawActionView(clip.videoIndex === noClip ? none : { type: SelectActionType.Video, ...clip })
  if (bar) editor.redrawActionView(bar.elementId ? { type: SelectActionType.Element, ...bar } : none)

  if (report.previewFilterFrame && isChoosingFilter())
    eventBus.fire(new PreviewFilterEvent(report.previewFilterFrame.data))
  if (report.touchVideo) canvas.set({ showSplitGrid: report.touchVideo.showSplitGrid })
}
