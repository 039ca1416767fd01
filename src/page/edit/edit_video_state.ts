import { OSSPlugin } from '../../channel/oss_plugin'
import { eventBus } from '../../eventbus/event_bus'
import { AddVideosEvent, EditElementEvent, EditVideoFinishEvent } from '../../eventbus/events'
import { EditVideoAction, SelectActionType, VideoState } from '../../model/enum/editor'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { EditContainerPlatformView } from '../../platform_view/media_views'
import { VideoPlatformView, VideoViewController } from '../../platform_view/video_view'
import { DirectoryInfo } from '../../utils/directory_info'
import { showErrorSnackBar } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'
import { lightMode } from '../../utils/system_bars'
import { confirmDialog } from '../../widget/dialogs/confirm_dialog'
import { screenWidth } from '../../widget/screen'
import { hearCanvas } from './canvas_reports'
import { EditConfig } from './edit_config'
import { RenderElementCanvas } from './element/render_element_canvas'
import { ElementEdits } from './element_edits'
import { showProcessVideoDialog } from './process_video_dialog'
import { ActionsViewState } from './selector/actions_view_state'
import type { OpenPanel } from './selector/open_panel'

/** In milliseconds: the screen has slid in before the clips are decoded, and their first frame precedes the time line. */
const canvasDelay = 600
const timeLineDelay = 200
/** In microseconds. */
const longestVideo = 60_000_000

export class EditVideoState extends PageState<ArgsOf<'/editVideo'>> {
  readonly canvas = new RenderElementCanvas(screenWidth())
  readonly #edits = new ElementEdits(this)
  readonly actions: ActionsViewState = new ActionsViewState(this, this.#edits)
  readonly timeLineView = new EditContainerPlatformView()
  controller!: VideoViewController
  videoView!: VideoPlatformView
  /** The canvas is on screen. */
  @state accessor isReady = false
  /** It has opened its clips, and takes commands. */
  @state accessor isVideoViewCreated = false
  @state accessor videoState = VideoState.PREPARE
  /** The clips' own sound. */
  @state accessor isVolumeOff = false
  isExporting = false

  get isPlaying() {
    return this.videoState === VideoState.PLAY
  }

  override initState() {
    lightMode()
    EditConfig.downloadConfigs()
    // Whatever needs the grant asks again.
    OSSPlugin.getResourcePermission().catch(() => {})

    this.controller = new VideoViewController(
      () => this.setTimer(timeLineDelay, () => (this.isVideoViewCreated = true)),
      report => this.mounted && hearCanvas(this, report),
      this.args.videoPaths,
    )
    this.videoView = new VideoPlatformView(this.controller, this.canvas.side, this.canvas.side)
    this.setTimer(canvasDelay, () => (this.isReady = true))

    this.listen(EditElementEvent, ({ action, element }) => void this.#edits.apply(action, element))
    this.listen(AddVideosEvent, ({ index, paths }) => {
      // The clip whose bar is open is about to get another index.
      this.actions.close()
      void this.controller.addVideos(paths, index)
    })
  }

  /** Nothing plays or records under another screen, such as one that a notification opens. */
  override didPushNext() {
    if (this.isVideoViewCreated) void this.controller.pause()
    const { selectType } = this.actions
    if (selectType === SelectActionType.Music || selectType === SelectActionType.Audio) this.actions.reset()
  }

  override didPopNext() {
    lightMode()
  }

  override onBack() {
    if (this.actions.selectType === SelectActionType.None) void this.onTapAction(EditVideoAction.Cancel)
    else this.actions.close()
    return false
  }

  override dispose() {
    if (this.isVideoViewCreated) void this.controller.pause()
  }

  redrawActionView(panel: OpenPanel) {
    void this.actions.open(panel)
    this.canvas.set({ selectedElementId: panel.type === SelectActionType.Element ? panel.elementId : '' })
  }

  togglePlay() {
    if (this.isVideoViewCreated) void (this.isPlaying ? this.controller.pause() : this.controller.play())
  }

  async onTapAction(action: EditVideoAction) {
    const { controller } = this
    if (this.isVideoViewCreated) void controller.pause()
    else if (action !== EditVideoAction.Cancel) return

    switch (action) {
      case EditVideoAction.Cancel:
        if (await confirmDialog('确定退出编辑视频页面？')) appNavigator.popUntil('/mediaVideoSelector')
        return
      case EditVideoAction.VolumeOff:
      case EditVideoAction.VolumeOn:
        this.isVolumeOff = action === EditVideoAction.VolumeOff
        return this.isVolumeOff ? controller.videoVolumeOff() : controller.videoVolumeOn()
      case EditVideoAction.Filter:
        this.redrawActionView({ type: SelectActionType.Filter })
        return controller.currentFilterFrames()
      case EditVideoAction.Text:
        return this.redrawActionView({ type: SelectActionType.Text })
      case EditVideoAction.Image:
        return this.redrawActionView({ type: SelectActionType.Image })
      case EditVideoAction.Music:
        return this.redrawActionView({ type: SelectActionType.Music })
      case EditVideoAction.Audio:
        return this.redrawActionView({ type: SelectActionType.Audio })
      case EditVideoAction.Export:
        return runBusy(this, 'isExporting', () => this.#export(), '视频导出失败')
    }
  }

  async #export() {
    if ((await this.controller.maxDuration()) > longestVideo) return showErrorSnackBar('视频时长大于60s')
    if (!this.isInFront) return
    this.actions.confirmText()
    // A filter that is only tried, or a music that is only listened to, won't be in the video.
    this.actions.close()
    const folder = DirectoryInfo.editVideoPath
    // The composer may hold an earlier video, which must outlast an export that fails halfway.
    const now = Date.now()
    const videoPath = `${folder}/fs_output${now}.mp4`
    const coverPath = `${folder}/cover${now}.png`
    const isDone = await showProcessVideoDialog(async () => {
      await this.#edits.settle()
      return this.controller.startExportVideo(coverPath, `${folder}/output.mp4`, videoPath)
    })
    if (!isDone || !this.mounted) return
    eventBus.fire(new EditVideoFinishEvent(videoPath, coverPath))
    appNavigator.popUntil('/addMedia')
  }
}
